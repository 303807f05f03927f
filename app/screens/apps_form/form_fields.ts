import { AppFieldTypes, SelectableAppFieldTypes } from '@/constants/apps';
import type { AppField, AppForm, AppFormValue } from '@/types/app';
import { isSwitchedOn } from '@/utils/integration/apps';
import { type CheckedElement, withPlainDigits } from '@/utils/integration/form_checks';

type NamedField = AppField & { name: string };
export type AppFormValues = Readonly<Record<string, AppFormValue>>;

const { BOOL, TEXT } = AppFieldTypes;

const namedFields = ({ fields = [] }: AppForm) => fields.filter((field): field is NamedField => Boolean(field.name));

/** The options that are drawn as submit buttons. Without any, the top bar has a submit button. */
export const submitButtonsOf = (form: AppForm) =>
  namedFields(form).find(({ name }) => name === form.submit_buttons)?.options ?? [];

export const drawnFieldsOf = (form: AppForm) => namedFields(form).filter(({ name }) => name !== form.submit_buttons);

/** The fields that the user can fill in. Only these can show an error. */
export const fieldsAsElements = (form: AppForm): CheckedElement[] =>
  drawnFieldsOf(form).flatMap(({ name, type = '', subtype, is_required }) =>
    [BOOL, TEXT, ...SelectableAppFieldTypes].includes(type) ? { name, type, subtype, optional: !is_required } : [],
  );

/** The values as the app receives them. */
export function toSubmission(form: AppForm, values: AppFormValues): AppFormValues {
  const subtypes = new Map(namedFields(form).map(({ name, subtype }) => [name, subtype]));
  return Object.fromEntries(
    Object.entries(values).map(([name, value]) => [name, withPlainDigits(subtypes.get(name), value)]),
  );
}

/** The initial values of the fields, except those in `kept`. */
export function initValues(form: AppForm, kept: ReadonlyMap<string, AppFormValue> = new Map()): AppFormValues {
  const entries = namedFields(form).map(
    (field) => [field.name, kept.has(field.name) ? kept.get(field.name) : ownValue(field)] as const,
  );
  return Object.fromEntries(entries.flatMap(([name, value]) => (value === undefined ? [] : [[name, value]])));
}

function ownValue({ type, value }: AppField) {
  if (type === BOOL) return isSwitchedOn(value);
  return !value || (Array.isArray(value) && !value.length) ? undefined : value;
}
