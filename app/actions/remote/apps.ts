/** Calls the server's apps, and shows what they answer. */
import type { IntlShape } from 'react-intl';
import { attempt } from '@/actions/attempt';
import { AppCallResponseTypes } from '@/constants/apps';
import { t } from '@/i18n/messages';
import type { AppBinding, AppCallRequest, AppCallResponse, AppContext } from '@/types/app';
import type { CommandArgs } from '@/types/integration';
import { isAppForm, isAppSelectOption } from '@/utils/integration/app_guards';
import { cleanForm, createCallRequest, makeCallErrorResponse } from '@/utils/integration/apps';
import { type CatalogueText, getFullErrorMessage, getOutcomeMessage, UNKNOWN } from '@/utils/server/client_error';
import { isText } from '@/utils/shape';
import { isRecord, readTexts } from '@/utils/values';
import { sendEphemeralPost } from './ephemeral_post';

const { ERROR, FORM, NAVIGATE, OK } = AppCallResponseTypes;

/** The app's answer, whose `type` is always set, or an error whose `text` says what went wrong. */
export type AppCallResult = { data: AppCallResponse; error?: undefined } | { data?: undefined; error: AppCallResponse };

export const doAppSubmit = (serverUrl: string, call: AppCallRequest, intl: IntlShape) =>
  callApp(serverUrl, call, { intl, purpose: { name: 'doAppSubmit', isSubmit: true, expects: [OK, FORM, NAVIGATE] } });

export const doAppFetchForm = (serverUrl: string, call: AppCallRequest, intl: IntlShape) =>
  callApp(serverUrl, call, { intl, purpose: { name: 'doAppFetchForm', isSubmit: false, expects: [FORM] } });

export const doAppLookup = (serverUrl: string, call: AppCallRequest, intl: IntlShape) =>
  callApp(serverUrl, call, { intl, purpose: { name: 'doAppLookup', isSubmit: false, expects: [OK] } });

/**
 * Runs an app's menu entry that the user has chosen. If the entry already contains its form, returns that without a
 * request.
 */
export async function handleBindingClick(
  serverUrl: string,
  { form, submit }: AppBinding,
  { context, intl }: { context: AppContext; intl: IntlShape },
): Promise<AppCallResult> {
  if (form?.source) return doAppFetchForm(serverUrl, createCallRequest(form.source, context), intl);
  if (form?.submit) return { data: { type: FORM, form } };
  if (submit && !form) return doAppSubmit(serverUrl, createCallRequest(submit, context), intl);
  return refusal(intl, MALFORMED);
}

/** The error text for an answer whose type the caller can't handle. */
export const unknownTypeText = (intl: IntlShape, type?: string) => intl.formatMessage(UNKNOWN_TYPE, { type });

/** The text of an error answer, or a general one when it has none. */
export const appErrorText = (intl: IntlShape, { text }: AppCallResponse) => text || intl.formatMessage(UNKNOWN);

/** Shows what an app says as a post that only this user sees, in the channel or the thread that `context` names. */
export const postEphemeralCallResponseForContext = (
  serverUrl: string,
  { app_metadata }: AppCallResponse,
  { message, context: { channel_id = '', root_id } }: { message: string; context: AppContext },
) =>
  sendEphemeralPost(serverUrl, message, { channelId: channel_id, rootId: root_id, userId: app_metadata?.bot_user_id });

/** As `postEphemeralCallResponseForContext`, in a channel. */
export const postEphemeralCallResponseForChannel = (
  serverUrl: string,
  response: AppCallResponse,
  { message, channelId }: { message: string; channelId: string },
) => postEphemeralCallResponseForContext(serverUrl, response, { message, context: { channel_id: channelId } });

/** As `postEphemeralCallResponseForContext`, where a command was sent. */
export const postEphemeralCallResponseForCommandArgs = (
  serverUrl: string,
  response: AppCallResponse,
  { message, args: { channel_id, root_id } }: { message: string; args: CommandArgs },
) => postEphemeralCallResponseForContext(serverUrl, response, { message, context: { channel_id, root_id } });

interface Purpose {
  name: string;
  isSubmit: boolean;
  /** The types of answers that the caller can handle. */
  expects: readonly string[];
}

async function callApp(
  serverUrl: string,
  call: AppCallRequest,
  { intl, purpose }: { intl: IntlShape; purpose: Purpose },
) {
  const { answer, error } = await attempt(`error on ${purpose.name}`, serverUrl, async ({ client }) => ({
    answer: readAnswer(await client.executeAppCall(call, { trackAsSubmit: purpose.isSubmit })),
  }));
  if (!error) return judge(answer, purpose.expects, intl);
  const text = (purpose.isSubmit ? getOutcomeMessage : getFullErrorMessage)(error, intl);
  return text ? failure(text) : refusal(intl, UNEXPECTED);
}

/** Removes values of the wrong type from an app's answer. */
const readAnswer = (answer: AppCallResponse) => ({
  ...answer,
  type: String(answer.type || OK),
  text: asText(answer.text),
  data: isRecord(answer.data) ? readData(answer.data) : undefined,
  navigate_to_url: asText(answer.navigate_to_url),
  form: isAppForm(answer.form) ? answer.form : undefined,
  app_metadata: isText(answer.app_metadata?.bot_user_id) ? answer.app_metadata : undefined,
});

const readData = ({ items, errors, ...rest }: Record<string, unknown>): AppCallResponse['data'] => ({
  ...rest,
  items: Array.isArray(items) ? items.filter(isAppSelectOption) : undefined,
  errors: readTexts(errors),
});

const asText = (value: unknown) => (isText(value) ? value : undefined);

function judge(answer: AppCallResponse & { type: string }, expects: readonly string[], intl: IntlShape): AppCallResult {
  const { type, form, navigate_to_url } = answer;
  if (type === ERROR) return { error: answer };
  if (!expects.includes(type)) return failure(unknownTypeText(intl, type));
  if (type === NAVIGATE && !navigate_to_url) return refusal(intl, NO_URL);
  if (type === FORM && !form?.submit) return refusal(intl, NO_FORM);
  if (type === FORM) cleanForm(form);
  return { data: answer };
}

const failure = (text: string): AppCallResult => ({ error: makeCallErrorResponse(text) });

const refusal = (intl: IntlShape, reason: CatalogueText) => failure(intl.formatMessage(reason));

const MALFORMED = {
  id: t('apps.error.malformed_binding'),
  defaultMessage: 'This binding is not properly formed. Contact the App developer.',
};
const NO_FORM = {
  id: t('apps.error.responses.form.no_form'),
  defaultMessage: 'Response type is `form`, but no form was included in the response.',
};
const NO_URL = {
  id: t('apps.error.responses.navigate.no_url'),
  defaultMessage: 'Response type is `navigate`, but no url was included in response.',
};
const UNKNOWN_TYPE = {
  id: t('apps.error.responses.unknown_type'),
  defaultMessage: 'App response type not supported. Response type: {type}.',
};
const UNEXPECTED = { id: t('apps.error.responses.unexpected_error'), defaultMessage: 'Received an unexpected error.' };
