/** Checks the values that a user has entered in an integration's dialog or an app's form. */
import { t } from '@/i18n/messages';
import type { CatalogueText } from '@/utils/server/client_error';
import { toPlainDigits, toPlainNumber } from '@/utils/text/digits';

export interface CheckedElement {
  name: string;
  type: string;
  subtype?: string;
  optional?: boolean;
  min_length?: number;
  options?: readonly { value: string }[];
}

/** Says what is wrong with the value; null if it is valid. */
export function checkDialogElementForError(element: CheckedElement, value: unknown): CatalogueText | null {
  const { type, optional, options } = element;
  const isText = type === 'text' || type === 'textarea';
  if (value === undefined || (isText && value === '')) return optional ? null : REQUIRED;
  if (isText && typeof value === 'string') return checkText(element, value);
  if (type === 'radio' && options && !options.some((option) => option.value === value)) return INVALID_OPTION;
  return null;
}

function checkText({ min_length: minLength = 0, subtype }: CheckedElement, text: string): CatalogueText | null {
  if (text.length < minLength) return { ...TOO_SHORT, values: { minLength } };
  if (subtype === 'email' && !text.includes('@')) return BAD_EMAIL;
  if (subtype === 'number' && !Number.isFinite(Number(toPlainNumber(text)))) return BAD_NUMBER;
  if (subtype === 'url' && !/^https?:\/\//.test(text)) return BAD_URL;
  return null;
}

/** Whether any of the errors, which are keyed by element name, belongs to one of the elements. */
export const checkIfErrorsMatchElements = (
  errors: Readonly<Record<string, string>> | undefined,
  elements: readonly { name: string }[] | undefined,
) => Boolean(errors && elements?.some(({ name }) => Object.hasOwn(errors, name)));

/** The value of a field as integrations read it, whatever digits the phone's number pad types. */
export function withPlainDigits<Value>(subtype: string | undefined, value: Value): Value | string {
  if (typeof value !== 'string') return value;
  if (subtype === 'number') return toPlainNumber(value);
  return subtype === 'tel' ? toPlainDigits(value) : value;
}

export function selectKeyboardType(subtype?: string) {
  if (subtype === 'email') return 'email-address';
  if (subtype === 'number') return 'numeric';
  if (subtype === 'tel') return 'phone-pad';
  return subtype === 'url' ? 'url' : 'default';
}

/** The greatest length of a text field's value: the field's own limit, or the default one. */
export const lengthLimit = (own: number | undefined, { isMultiline }: { isMultiline: boolean }) =>
  own || (isMultiline ? 3000 : 150);

const REQUIRED = { id: t('interactive_dialog.error.required'), defaultMessage: 'This field is required.' };
const TOO_SHORT = {
  id: t('interactive_dialog.error.too_short'),
  defaultMessage: 'Minimum input length is {minLength}.',
};
const BAD_EMAIL = { id: t('interactive_dialog.error.bad_email'), defaultMessage: 'Must be a valid email address.' };
const BAD_NUMBER = { id: t('interactive_dialog.error.bad_number'), defaultMessage: 'Must be a number.' };
const BAD_URL = { id: t('interactive_dialog.error.bad_url'), defaultMessage: 'URL must include http:// or https://.' };
const INVALID_OPTION = { id: t('interactive_dialog.error.invalid_option'), defaultMessage: 'Must be a valid option' };
