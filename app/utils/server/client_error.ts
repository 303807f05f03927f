import { ConnectionError, type ConnectionErrorKind } from '@platform/http/connection_error';
import type { IntlShape } from 'react-intl';
import { t } from '@/i18n/messages';

/** A text from the catalogue, with its English default. */
export interface CatalogueText {
  id: string;
  defaultMessage: string;
  values?: Record<string, string | number>;
}

const has = (error: unknown, field: string): error is Record<string, unknown> =>
  typeof error === 'object' && error !== null && field in error;

const holds = (error: unknown, field: string, type: 'number' | 'string') =>
  has(error, field) && typeof error[field] === type;

export const isServerError = (error: unknown): error is { server_error_id: string } =>
  holds(error, 'server_error_id', 'string');

export const isErrorWithMessage = (error: unknown): error is { message: string } => holds(error, 'message', 'string');

export const isErrorWithStatusCode = (error: unknown): error is { status_code: number } =>
  holds(error, 'status_code', 'number');

export const isErrorWithUrl = (error: unknown): error is { url: string } => holds(error, 'url', 'string');

/** Whether the error has details. They may be null. */
export const isErrorWithDetails = (error: unknown): error is { details: unknown } =>
  has(error, 'details') && error.details !== undefined;

export const isErrorWithIntl = (error: unknown): error is { intl: CatalogueText } =>
  has(error, 'intl') && typeof error.intl === 'object' && error.intl !== null;

/**
 * Whether a request got no answer. The client then throws the same text as for an unreadable answer, but with the cause
 * in `details`; a failed upload throws the cause itself.
 */
export const isNetworkFailure = (error: unknown): boolean =>
  (error instanceof ConnectionError && error.kind !== 'too-large') ||
  (isErrorWithIntl(error) && error.intl.id === 'mobile.request.invalid_response' && isErrorWithDetails(error));

export const UNREACHABLE = { id: t('mobile.server_ping_failed'), defaultMessage: 'Cannot connect to the server.' };
/** Says why nothing comes from the server. `isReachable` tells whether the device has a network. */
export const nameLostConnection = ({ isReachable }: { isReachable: boolean }): CatalogueText =>
  isReachable
    ? { id: t('connection_banner.not_reachable'), defaultMessage: 'The server is not reachable' }
    : { id: t('connection_banner.not_connected'), defaultMessage: 'No internet connection' };
export const UNKNOWN = { id: t('apps.error.unknown'), defaultMessage: 'Unknown error occurred.' };

/** What a browser says about a mistake in code, or about a file that it can't read. */
export const isFromBrowser = (error: unknown): boolean =>
  [TypeError, RangeError, ReferenceError, SyntaxError, DOMException].some((kind) => error instanceof kind);

/** An error's text. With `intl` it is meant for users: translated, and the same for all network failures. */
export function getErrorMessage(error: unknown, intl?: IntlShape): string {
  if (typeof error === 'string') return error;
  if (!intl && isErrorWithMessage(error)) return error.message;
  if (intl && isNetworkFailure(error)) return intl.formatMessage(UNREACHABLE);
  if (isErrorWithIntl(error)) {
    const { values, ...message } = error.intl;
    return intl ? intl.formatMessage(message, values) : message.defaultMessage;
  }
  if (!intl) return 'Unknown error';
  return isErrorWithMessage(error) && !isFromBrowser(error) ? error.message : intl.formatMessage(UNKNOWN);
}

/** How many nested `details` are read. */
const DEPTH = 4;

/** An error's text and those of its nested `details`. With `intl`, a network failure only gives its text for users. */
export function getFullErrorMessage(error: unknown, intl?: IntlShape): string {
  if (intl && isNetworkFailure(error)) return getErrorMessage(error, intl);
  return causes(error)
    .map((cause) => getErrorMessage(cause, intl))
    .join('; ');
}

const UNREACHED: ConnectionErrorKind[] = ['dns', 'forbidden', 'offline', 'refused', 'tls'];

/** Whether a request has surely not reached the server, which can't be asked anything then. */
export const hasNotArrived = (error: unknown): boolean =>
  causes(error).some((cause) => cause instanceof ConnectionError && UNREACHED.includes(cause.kind));

/** Who sends a dialog or a command again may do it twice. */
export const IN_DOUBT = {
  id: t('mobile.form.in_doubt'),
  defaultMessage: 'We don’t know whether this was saved. Please check before you try again.',
};

/**
 * As `getFullErrorMessage`, for what a second try would do twice, such as a command. If the answer was lost, it says that
 * this may be done.
 */
export function getOutcomeMessage(error: unknown, intl: IntlShape): string {
  const isInDoubt = isNetworkFailure(error) && !hasNotArrived(error);
  return isInDoubt ? intl.formatMessage(IN_DOUBT) : getFullErrorMessage(error, intl);
}

const isOfKind = (kind: ConnectionErrorKind) => (error: unknown) =>
  causes(error).some((cause) => cause instanceof ConnectionError && cause.kind === kind);

/** Whether a request was given up because its session is over. */
export const wasCancelled = isOfKind('cancelled');

/** Whether a request has waited for an answer until its time was up. */
export const hasRunOut = isOfKind('timeout');

/** Whether a gateway has answered a change in the host's place. It may do so again each time. */
export const wasIntercepted = isOfKind('stranger');

/** The `server_error_id` of the error or of the first of its nested `details` that has one. */
export const getServerError = (error: unknown) => causes(error).slice(0, DEPTH).find(isServerError)?.server_error_id;

/** The error, its `details`, their `details` and so on. */
function causes(error: unknown) {
  const chain = [error];
  for (let last = error; isErrorWithDetails(last) && chain.length <= DEPTH; last = last.details)
    chain.push(last.details);
  return chain;
}
