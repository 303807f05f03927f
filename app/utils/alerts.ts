/*
 * Shows native alerts about failed actions and dead links, and asks questions with two answers.
 * Most failures go through `alertErrorWithFallback`, which lets `explainFailure` choose between
 * the server's own reason and a translated fallback. Texts are catalogue entries, formatted with
 * the caller's `intl` at the moment the alert is shown. Several of these constants stand below the
 * functions that use them, which works because they are read when a function is called, not while
 * the module loads.
 */
import type { IntlShape } from 'react-intl';
import { Alert, type AlertButton } from 'react-native';
import { t } from '@/i18n/messages';
import {
  type CatalogueText,
  getErrorMessage,
  isErrorWithIntl,
  isErrorWithMessage,
  isFromBrowser,
  isNetworkFailure,
} from './server/client_error';
import { fieldsOf } from './values';

interface Explained {
  /** What failed, such as "Pin to Channel": the server's reason doesn't say it. */
  title: CatalogueText;
  /**
   * Shown when the error offers no reason that a user could understand.
   */
  fallback: CatalogueText;
  /**
   * Fills the placeholders of `fallback`. The title is formatted without them, so it can't have
   * placeholders.
   */
  values?: CatalogueText['values'];
  /**
   * When left out, the platform shows a single button that closes the alert.
   */
  buttons?: AlertButton[];
}

/** The server's own words, or `fallback` if it gave no reason. */
export function explainFailure(intl: IntlShape, error: unknown, fallback: string): string {
  // The messages of these errors are technical, such as "Response with status code 502" or "null
  // is no object", so they are kept from the user even though they aren't empty.
  const isTechnical = isNetworkFailure(error) || isErrorWithIntl(error) || isFromBrowser(error);
  // An error can have a message that is empty. `new Error('')` therefore gets the fallback instead
  // of a blank alert.
  const tells = isErrorWithMessage(error) && error.message && !isTechnical;
  return tells ? getErrorMessage(error, intl) : fallback;
}

/** Tells the user why an action failed, as `explainFailure` does. */
export function alertErrorWithFallback(
  intl: IntlShape,
  error: unknown,
  { title, fallback, values, buttons }: Explained,
) {
  // The fallback is formatted even when the server's reason is shown in its place, so `values` has
  // to fill its placeholders in either case.
  Alert.alert(intl.formatMessage(title), explainFailure(intl, error, intl.formatMessage(fallback, values)), buttons);
}

/**
 * Alerts if an action's `result` holds an error. For actions that close the sheet or screen that started them. `title`
 * says what failed.
 */
export function alertFailedChange(intl: IntlShape, result: unknown, title: CatalogueText) {
  // Actions report failure in their result instead of throwing. A result without an `error` shows
  // nothing, so callers can pass on every result unchecked.
  const { error } = fieldsOf(result);
  if (error) alertErrorWithFallback(intl, error, { title, fallback: CHANGE_FAILED });
}

/**
 * Names the connection as the likely cause. In `alertFailedChange` that fits, as a reason given by
 * the server would be shown instead of this text.
 */
export const CHANGE_FAILED = {
  id: t('channel_info.change_failed'),
  defaultMessage: 'We couldn’t save this change. Please check your connection and try again.',
};

/**
 * The name appears only in the fallback. If the server gives a reason, the alert shows that under
 * the same title, without the name.
 */
export const alertNoDirectMessage = (intl: IntlShape, error: unknown, displayName: string) =>
  alertErrorWithFallback(intl, error, { title: OPEN_DIRECT, fallback: NO_DIRECT_MESSAGE, values: { displayName } });

/**
 * The text speaks of "those users" and has no placeholder, so no `values` are needed.
 */
export const alertNoGroupMessage = (intl: IntlShape, error: unknown) =>
  alertErrorWithFallback(intl, error, { title: OPEN_DIRECT, fallback: NO_GROUP_MESSAGE });

/**
 * Shared by the alerts for direct and for group messages.
 */
const OPEN_DIRECT = { id: t('plus_menu.open_direct_message.title'), defaultMessage: 'Open a Direct Message' };
/**
 * The placeholder must keep the name of the key that `alertNoDirectMessage` passes in `values`.
 */
const NO_DIRECT_MESSAGE = {
  id: t('mobile.open_dm.error'),
  defaultMessage: "We couldn't open a direct message with {displayName}. Please check your connection and try again.",
};
const NO_GROUP_MESSAGE = {
  id: t('mobile.open_gm.error'),
  defaultMessage: "We couldn't open a group message with those users. Please check your connection and try again.",
};

/**
 * For example, the server's reason "The channel is full." would be shown as it is, while a lost
 * connection gives the text below with the channel's name.
 */
export const alertNotJoined = (intl: IntlShape, error: unknown, displayName: string) =>
  alertErrorWithFallback(intl, error, { title: JOIN, fallback: NOT_JOINED, values: { displayName } });

const JOIN = { id: t('permalink.error.public_channel.title'), defaultMessage: 'Join channel' };
const NOT_JOINED = {
  id: t('mobile.join_channel.error'),
  defaultMessage: "We couldn't join the channel {displayName}.",
};

/** `text` calls a link invalid, so it doesn't show when the server simply couldn't be reached. */
const alertDeadLink = (intl: IntlShape, error: unknown, text: CatalogueText) =>
  Alert.alert('', isNetworkFailure(error) ? getErrorMessage(error, intl) : intl.formatMessage(text));

/**
 * Pass the `error` if a request has failed. Without it, a lost connection can't be told from a
 * dead link, and the alert blames the link.
 */
export const errorBadChannel = (intl: IntlShape, error?: unknown) =>
  alertDeadLink(intl, error, {
    id: t('mobile.server_link.unreachable_channel.error'),
    defaultMessage: 'This link belongs to a deleted channel or to a channel to which you do not have access.',
  });

/**
 * Like `errorBadChannel`, this shows an alert with an empty title, and needs the `error` to
 * recognise a lost connection.
 */
export const errorUnkownUser = (intl: IntlShape, error?: unknown) =>
  alertDeadLink(intl, error, {
    id: t('mobile.server_link.unreachable_user.error'),
    defaultMessage: "We can't redirect you to the DM. The user specified is unknown.",
  });

/** Tells that a link leads to a team that is gone or that the user isn't in. @public */
export const permalinkBadTeam = (intl: IntlShape, error?: unknown) =>
  alertDeadLink(intl, error, {
    id: t('mobile.server_link.unreachable_team.error'),
    defaultMessage: 'This link belongs to a deleted team or to a team to which you do not have access.',
  });

/**
 * `reason` is shown as it is, so it must already be in words meant for the user. `onRead` runs
 * when the button is pressed.
 */
export function alertSlashCommandFailed(intl: IntlShape, reason: string, onRead?: () => void) {
  const title = { id: t('mobile.commands.error_title'), defaultMessage: 'Error Executing Command' };
  Alert.alert(intl.formatMessage(title), reason, [{ text: intl.formatMessage(OK), onPress: onRead }]);
}

const OK = { id: t('mobile.server_upgrade.button'), defaultMessage: 'OK' };

/** `failures` are those of `keepFiles`. Without any, the upload has failed. */
export function alertNotAttached({ formatMessage }: IntlShape, failures: readonly unknown[] = []) {
  const text = {
    id: t('channel_bookmark.add.file_upload_error'),
    defaultMessage: 'Error uploading file. Please try again.',
  };
  // One failure for lack of space is enough to replace the text, even among others of a different
  // kind. With the default empty list, `some` finds nothing and the upload text stays.
  Alert.alert(formatMessage(ATTACHMENT_FAILURE), formatMessage(orNoSpace(text, failures)));
}

/** The text for files that couldn't be kept, unless the device is full. */
export const orNoSpace = (text: CatalogueText, failures: readonly unknown[]): CatalogueText =>
  failures.some((failure) => failure instanceof Error && failure.name === 'QuotaExceededError') ? NO_SPACE : text;

const NO_SPACE = {
  id: t('mobile.files.no_space'),
  defaultMessage: 'There isn’t enough space left on this device. Free up some space, then try again.',
};

/**
 * Decides nothing itself: posting the message or keeping it back is left to the two callbacks.
 */
export function alertAttachmentFail(intl: IntlShape, onAccept: () => void, onCancel: () => void) {
  const question = {
    id: t('mobile.post_textbox.uploadFailedDesc'),
    defaultMessage: 'Some attachments failed to upload to the server. Are you sure you want to post the message?',
  };
  const no = { id: t('mobile.channel_info.alertNo'), defaultMessage: 'No' };
  const yes = { id: t('mobile.channel_info.alertYes'), defaultMessage: 'Yes' };
  // Android places buttons by their position, so the refusing one comes first and the accepting
  // one last. The tests pick the buttons by these positions too.
  Alert.alert(intl.formatMessage(ATTACHMENT_FAILURE), intl.formatMessage(question), [
    { text: intl.formatMessage(no), style: 'cancel', onPress: onCancel },
    { text: intl.formatMessage(yes), onPress: onAccept },
  ]);
}

/**
 * Also the title of `alertNotAttached`, so a change shows in both alerts.
 */
const ATTACHMENT_FAILURE = { id: t('mobile.post_textbox.uploadFailedTitle'), defaultMessage: 'Attachment failure' };

/**
 * Both callbacks are required, so a caller has to say what happens after a refusal as well.
 */
interface Answers {
  onConfirm: () => void;
  onCancel: () => void;
}

/**
 * `question` must come already formatted, since only the title and the buttons are translated
 * here.
 */
export function alertChannelWideMention(intl: IntlShape, question: string, answers: Answers) {
  const title = {
    id: t('mobile.post_textbox.entire_channel.title'),
    defaultMessage: 'Confirm sending notifications to entire channel',
  };
  alertMessage(intl, title, { question, ...answers });
}

/** Asks whether a message may notify the members of groups. @public */
export function alertSendToGroups(intl: IntlShape, question: string, answers: Answers) {
  const title = {
    id: t('mobile.post_textbox.groups.title'),
    defaultMessage: 'Confirm sending notifications to groups',
  };
  alertMessage(intl, title, { question, ...answers });
}

/** Asks a question that is answered with "Cancel" or "Confirm". */
export function alertMessage(
  intl: IntlShape,
  title: CatalogueText,
  { question, onConfirm, onCancel }: Answers & { question: string },
) {
  // These two labels serve all questions asked through `alertMessage`, although their ids name the
  // one about the entire channel.
  const cancel = { id: t('mobile.post_textbox.entire_channel.cancel'), defaultMessage: 'Cancel' };
  const confirm = { id: t('mobile.post_textbox.entire_channel.confirm'), defaultMessage: 'Confirm' };
  // The order is the same as in `alertAttachmentFail`: refusing first, accepting last.
  Alert.alert(intl.formatMessage(title), question, [
    { text: intl.formatMessage(cancel), style: 'cancel', onPress: onCancel },
    { text: intl.formatMessage(confirm), onPress: onConfirm },
  ]);
}

export const NOT_SENT = { id: t('mobile.post.failed_label'), defaultMessage: 'Message not sent' };

export const SESSION_EXPIRED = { id: t('mobile.session_expired.title'), defaultMessage: 'Session Expired' };
