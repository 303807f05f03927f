import { AppFieldTypes, SelectableAppFieldTypes } from '@/constants/apps';
import type { AppField, AppForm, AppFormValue, AppSelectOption } from '@/types/app';
import { isSwitchedOn } from '@/utils/integration/apps';
import { type CheckedElement, withPlainDigits } from '@/utils/integration/form_checks';

type NamedField = AppField & { name: string };
export type AppFormValues = Readonly<Record<string, AppFormValue>>;

const { BOOL, STATIC_SELECT, TEXT } = AppFieldTypes;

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
    (field) =>
      [field.name, kept.has(field.name) ? withoutUnseen(field, kept.get(field.name)) : ownValue(field)] as const,
  );
  return Object.fromEntries(entries.flatMap(([name, value]) => (value === undefined ? [] : [[name, value]])));
}

function ownValue(field: AppField) {
  if (field.type === BOOL) return isSwitchedOn(field.value);
  const value = withoutUnseen(field, field.value);
  return !value || (Array.isArray(value) && !value.length) ? undefined : value;
}

/**
 * Leaves out choices that aren't among the options. The field doesn't show them, so nobody knows that they are chosen.
 * Other kinds of fields always show what they hold: its label, or the name of the user or channel.
 */
export function withoutUnseen({ type, options = [] }: AppField, value?: AppFormValue): AppFormValue | undefined {
  if (type !== STATIC_SELECT || !value || typeof value === 'boolean') return value;
  const offered = options.map(identify);
  if (Array.isArray(value)) return value.filter((one) => offered.includes(identify(one)));
  return offered.includes(identify(value)) ? value : undefined;
}

/** An app may also put null into a list of choices. */
const identify = (option: string | AppSelectOption | null) =>
  typeof option === 'string' ? option : option?.value || option?.label;
