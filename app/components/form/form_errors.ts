import type { IntlShape } from 'react-intl';
import { t } from '@/i18n/messages';
import {
  type CheckedElement,
  checkDialogElementForError,
  checkIfErrorsMatchElements,
} from '@/utils/integration/form_checks';
import { getErrorMessage, UNKNOWN } from '@/utils/server/client_error';
import { secureGetFromRecord } from '@/utils/values';

export interface FormErrors {
  /** Is shown above the fields. */
  top?: string;
  /** The errors of single fields, by their names. */
  fields?: Readonly<Record<string, string>>;
}

/** Returns the errors by the fields' names, or undefined if the values can be sent. */
export function findFieldErrors(
  elements: readonly CheckedElement[],
  values: Readonly<Record<string, unknown>>,
  intl: IntlShape,
): FormErrors['fields'] {
  const found = elements.flatMap((element) => {
    const error = checkDialogElementForError(element, secureGetFromRecord(values, element.name));
    return error ? [[element.name, getErrorMessage({ intl: error }, intl)] as const] : [];
  });
  return found.length ? Object.fromEntries(found) : undefined;
}

/**
 * Returns the errors to show after the server has refused a form. There is always at least one, even if the answer has
 * no text or names no field.
 */
export function explainRefusal(
  { top, fields = {} }: FormErrors,
  elements: readonly CheckedElement[],
  { formatMessage }: IntlShape,
): FormErrors {
  const entries = Object.entries(fields).filter(([, text]) => text);
  if (checkIfErrorsMatchElements(Object.fromEntries(entries), elements)) return { top, fields };
  if (top) return { top };
  const [field, error] = entries[0] ?? [];
  return { top: error ? formatMessage(UNKNOWN_FIELD, { field, error }) : formatMessage(UNKNOWN) };
}

const UNKNOWN_FIELD = {
  id: t('apps.error.responses.unknown_field_error'),
  defaultMessage: 'Received an error for an unknown field. Field name: `{field}`. Error: `{error}`.',
};
