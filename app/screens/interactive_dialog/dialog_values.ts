import { View } from '@/constants';
import type { DialogOption } from '@/types/integration';
import { isSwitchedOn } from '@/utils/integration/apps';
import { type CheckedElement, withPlainDigits } from '@/utils/integration/form_checks';
import { filterOptions } from '@/utils/integration/integration';
import { ensureNumber, ensureString, isRecord, isRecordOf, readTexts, secureGetFromRecord } from '@/utils/values';

/** The value of a field. For a number field it is the text that the user has typed. */
export type DialogValue = string | boolean;
export type DialogValues = Readonly<Record<string, DialogValue>>;

export interface DialogElementConfig extends CheckedElement {
  display_name: string;
  default: DialogValue;
  placeholder: string;
  help_text: string;
  max_length: number;
  data_source: string;
  options?: DialogOption[];
}

/** Reads the elements of a dialog. Integrations may send anything, so a value of the wrong type counts as absent. */
export const readElements = (elements: unknown): DialogElementConfig[] =>
  recordsOf(elements).map((element) => ({
    name: ensureString(element.name),
    display_name: ensureString(element.display_name),
    type: ensureString(element.type),
    subtype: ensureString(element.subtype),
    default: readDefault(element),
    placeholder: ensureString(element.placeholder),
    help_text: ensureString(element.help_text),
    optional: element.optional === true,
    min_length: ensureNumber(element.min_length),
    max_length: ensureNumber(element.max_length),
    data_source: ensureString(element.data_source),
    options: filterOptions(recordsOf(element.options).map((option) => readTexts(option) ?? {})),
  }));

const recordsOf = (list: unknown) => (Array.isArray(list) ? list.filter(isRecord) : []);

function readDefault({ type, default: value }: Record<string, unknown>) {
  if (type === 'bool') return isSwitchedOn(value);
  return typeof value === 'number' ? String(value) : ensureString(value);
}

export const isDrawn = ({ type }: DialogElementConfig) =>
  ['bool', 'radio', 'select', 'text', 'textarea'].includes(type);

export const initValues = (elements: readonly DialogElementConfig[]): DialogValues =>
  withoutUnseen(
    elements,
    Object.fromEntries(elements.filter((one) => one.default !== '').map((one) => [one.name, one.default])),
  );

/** Leaves out choices that aren't among the options. Their fields look empty, so nobody knows that they are chosen. */
export const withoutUnseen = (elements: readonly DialogElementConfig[], values: DialogValues): DialogValues =>
  Object.fromEntries(
    Object.entries(values).filter(([name, value]) =>
      elements.every((element) => element.name !== name || isOffered(element, value)),
    ),
  );

/** Users and channels count as offered: only the server knows them all, and their field shows a name in any case. */
function isOffered({ type, data_source, options = [] }: DialogElementConfig, value: DialogValue): boolean {
  const isFromServer = data_source === View.DATA_SOURCE_CHANNELS || data_source === View.DATA_SOURCE_USERS;
  const hasOptions = type === 'radio' || (type === 'select' && !isFromServer);
  return !hasOptions || options.some((option) => option.value === value);
}

/** What was entered, without passwords, which mustn't be stored. */
export const withoutPasswords = (elements: readonly DialogElementConfig[], entered: DialogValues): DialogValues =>
  Object.fromEntries(
    Object.entries(entered).filter(([name]) =>
      elements.some((element) => element.name === name && element.subtype !== 'password'),
    ),
  );

/** Reads values that were kept as JSON. */
export const readValues = (kept: unknown): DialogValues =>
  isRecordOf(kept, (value) => typeof value === 'string' || typeof value === 'boolean') ? kept : {};

/** Turns the values of number fields into numbers. A text that isn't one stays, so that the check reports it. */
export function toSubmission(elements: readonly DialogElementConfig[], values: DialogValues) {
  const submission: Record<string, DialogValue | number> = { ...values };
  for (const { name, type, subtype } of elements) {
    const typed = withPlainDigits(subtype, secureGetFromRecord(values, name));
    if (type !== 'text' || typeof typed !== 'string') continue;
    if (subtype !== 'number') submission[name] = typed;
    else if (!typed.trim()) delete submission[name];
    else if (Number.isFinite(Number(typed))) submission[name] = Number(typed);
  }
  return submission;
}
