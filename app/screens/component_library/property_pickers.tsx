import { type ReactElement, useState } from 'react';
import { AutoCompleteSelector } from '@/components/form/AutoCompleteSelector';
import { BoolSetting } from '@/components/form/BoolSetting';
import { TextSetting } from '@/components/form/TextSetting';
import type { DialogOption } from '@/types/integration';

export type Properties = Record<string, unknown>;
type Picked = DialogOption | DialogOption[] | undefined;

const ALL = 'ALL';

/** A property with a text, and the field in which it is edited. */
export function useStringProp(
  name: string,
  initial: string,
  { multiline }: { multiline: boolean },
): [Properties, ReactElement] {
  const [value, setValue] = useState(initial);
  const field = (
    <TextSetting label={name} multiline={multiline} onChange={setValue} testID={`${name}.input`} value={value} />
  );
  return [{ [name]: value }, field];
}

export function useBooleanProp(name: string, { initial }: { initial: boolean }): [Properties, ReactElement] {
  const [value, setValue] = useState(initial);
  return [
    { [name]: value },
    <BoolSetting key={name} label={name} onChange={setValue} testID={`${name}.input`} value={value} />,
  ];
}

/** A property with one of a few values, and the field that selects it. "ALL" returns the list of all values. */
export function useDropdownProp(
  name: string,
  initial: string,
  { values, allowAll }: { values: readonly string[]; allowAll: boolean },
): [value: Properties | undefined, list: Record<string, readonly string[]> | undefined, picker: ReactElement] {
  const [value, setValue] = useState(initial);
  const options = (allowAll ? [ALL, ...values] : values).map(toOption);
  const picker = (
    <AutoCompleteSelector
      label={name}
      onSelected={(picked) => setValue(pickedValue(picked, initial))}
      options={options}
      selected={value}
      testID={`${name}.input`}
    />
  );
  return value === ALL ? [undefined, { [name]: values }, picker] : [{ [name]: value }, undefined, picker];
}

export const toOption = (value: string): DialogOption => ({ text: value, value });

/** The value that was picked, or `initial` if none was. If several were picked, the first one counts. */
export const pickedValue = (picked: Picked, initial: string) => [picked].flat()[0]?.value ?? initial;
