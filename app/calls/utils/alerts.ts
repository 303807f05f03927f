/*
 * Shows the alerts about calls and announces the microphone's state to screen readers, with texts
 * formatted by the caller's `intl`. When a call is closed, `showErrorAlertOnClose` looks the
 * reason up among the known closings and leaves any other to `errorAlert`. The question about
 * leaving gives the user's choice back as a promise. It is opened under one of the `CallSubjects`,
 * through which `settleCallAlerts` reaches it once the call is over.
 */
import { check } from '@platform/permissions/permissions';
import { Alert, settleAlert } from '@platform/react_native/alert';
import { Platform } from '@platform/react_native/platform';
import type { IntlShape, MessageDescriptor } from 'react-intl';
import { AccessibilityInfo, type AlertButton } from 'react-native';
import { t } from '@/i18n/messages';
import { getErrorMessage, getFullErrorMessage, isErrorWithIntl } from '@/utils/server/client_error';
import { callLostErr, hostRemovedErr, JoinRefusal, userLeftChannelErr, userRemovedFromChannelErr } from './errors';
import { EndCallReturn } from './records';
import { CALL, MUTED, NO_MICROPHONE, UNMUTED } from './texts';

/** Tells the user why something failed. A sentence that was written for them stands by itself. */
export function errorAlert(reason: unknown, intl: IntlShape) {
  // These messages are complete sentences, so they go without the title "Error" and without the
  // "Error: …" frame that other reasons get below.
  if (isErrorWithIntl(reason) || reason instanceof JoinRefusal) return Alert.alert('', getErrorMessage(reason, intl));
  const error = getFullErrorMessage(reason, intl);
  Alert.alert(
    intl.formatMessage({ id: t('mobile.calls_error_title'), defaultMessage: 'Error' }),
    intl.formatMessage({ id: t('mobile.calls_error_message'), defaultMessage: 'Error: {error}' }, { error }),
  );
}

/** Tells why the microphone couldn't be opened though the app may use it. */
export async function noMicrophoneAlert({ formatMessage }: IntlShape): Promise<void> {
  // Asks the platform only now, after opening has failed: "unavailable" is taken as having no
  // microphone, and any other answer as a microphone that is in use.
  const isMissing = (await check('microphone')) === 'unavailable';
  Alert.alert('', formatMessage(isMissing ? NO_MICROPHONE : MICROPHONE_BUSY));
}

const MICROPHONE_BUSY = {
  id: t('mobile.calls_microphone_busy'),
  defaultMessage: 'The microphone couldn’t be opened. Another app may be using it.',
};

/** Says what others see at the microphone of the call's bar. */
export function announceMicrophone({ formatMessage }: IntlShape, { isMuted }: { isMuted: boolean }): void {
  const news = [CALL, isMuted ? MUTED : UNMUTED].map((text) => formatMessage(text));
  AccessibilityInfo.announceForAccessibility(news.join(', '));
}

/** The subjects of alerts that only matter during the current call. */
export const CallSubjects = {
  LEAVE: 'leave call',
  RECORDING: 'recorded call',
  REMOVE: 'remove from call',
  STOP_RECORDING: 'stop recording',
} as const;

/** Closes them when the call is over. */
export const settleCallAlerts = () => Object.values(CallSubjects).forEach(settleAlert);

/** Asks whether to leave the call. With `showEndForEveryone`, the user can also choose to end it for everyone. */
export const endCallConfirmationAlert = (
  { formatMessage }: IntlShape,
  { showEndForEveryone }: { showEndForEveryone: boolean },
) =>
  new Promise<EndCallReturn>((answer) => {
    const question = formatMessage({
      id: t('mobile.calls_host_leave_title'),
      defaultMessage: 'Are you sure you want to leave this call?',
    });
    const cancel: AlertButton = {
      text: formatMessage({ id: t('mobile.calls_cancel'), defaultMessage: 'Cancel' }),
      style: 'cancel',
      onPress: () => answer(EndCallReturn.Cancel),
    };
    // Only one button is marked as destructive. That is "Leave call" when it is the strongest
    // choice, and "End call for everyone" when that is offered too.
    const leave: AlertButton = {
      text: formatMessage({ id: t('mobile.calls_host_leave_confirm'), defaultMessage: 'Leave call' }),
      style: showEndForEveryone ? 'default' : 'destructive',
      onPress: () => answer(EndCallReturn.LeaveCall),
    };
    const end: AlertButton = {
      text: formatMessage({ id: t('mobile.calls_host_end_confirm'), defaultMessage: 'End call for everyone' }),
      style: 'destructive',
      onPress: () => answer(EndCallReturn.EndCall),
    };
    // Within this function only the buttons' handlers settle the promise, each with its own
    // `EndCallReturn`, so a new button needs a handler that answers as well.
    const ending = showEndForEveryone ? [end] : [];
    const options = { subject: CallSubjects.LEAVE };
    // iOS gets the question as the title and the order cancel, end, leave. Other platforms get it
    // as the message, with cancel, leave, end. Without the choice to end the call, both orders
    // come down to cancel, leave.
    if (Platform.OS === 'ios') Alert.alert(question, '', [cancel, ...ending, leave], options);
    else Alert.alert('', question, [cancel, leave, ...ending], options);
  });

interface Closing {
  title: MessageDescriptor;
  message?: MessageDescriptor;
  button?: MessageDescriptor;
}

/**
 * The keys are the error objects themselves, so a reason is found only if the very same instance
 * is passed on. A new error with an equal message, or a wrapped one, isn't found and gets the
 * general alert.
 */
const closings = new Map<Error, Closing>([
  // Says no more, since the server also cuts the line when somebody ends the call.
  [callLostErr, { title: { id: t('mobile.calls_call_ended'), defaultMessage: 'Call ended' } }],
  [
    userLeftChannelErr,
    {
      title: { id: t('mobile.calls_user_left_channel_error_title'), defaultMessage: 'You left the channel' },
      message: {
        id: t('mobile.calls_user_left_channel_error_message'),
        defaultMessage: 'You have left the channel, and have been disconnected from the call.',
      },
    },
  ],
  [
    userRemovedFromChannelErr,
    {
      title: {
        id: t('mobile.calls_user_removed_from_channel_error_title'),
        defaultMessage: 'You were removed from channel',
      },
      message: {
        id: t('mobile.calls_user_removed_from_channel_error_message'),
        defaultMessage: 'You have been removed from the channel, and have been disconnected from the call.',
      },
    },
  ],
  [
    hostRemovedErr,
    {
      title: { id: t('mobile.calls_removed_alert_title'), defaultMessage: 'You were removed from the call' },
      message: { id: t('mobile.calls_removed_alert_body'), defaultMessage: 'The host removed you from the call.' },
      button: { id: t('mobile.calls_dismiss'), defaultMessage: 'Dismiss' },
    },
  ],
]);

/** Tells the user why the call was closed. */
export function showErrorAlertOnClose(reason: Error, intl: IntlShape): void {
  const texts = closings.get(reason);
  if (!texts) {
    errorAlert(reason, intl);
    return;
  }
  const { title, message, button } = texts;
  // Undefined unless the closing names a button, as only the removal by the host does. The other
  // closings leave the buttons to `Alert`.
  const buttons = button && [{ text: intl.formatMessage(button) }];
  Alert.alert(intl.formatMessage(title), message && intl.formatMessage(message), buttons);
}

export function showLimitRestrictedAlert({ maxParticipants }: { maxParticipants: number }, intl: IntlShape): void {
  const title = { id: t('mobile.calls_participant_limit_title_GA'), defaultMessage: 'This call is at capacity' };
  const message = {
    id: t('mobile.calls_limit_msg'),
    defaultMessage:
      'The maximum number of participants per call is {maxParticipants}. Contact your System Admin to increase the limit.',
  };
  // The limit is filled in while formatting: with a `maxParticipants` of 8 the first sentence ends
  // in "per call is 8."
  Alert.alert(intl.formatMessage(title), intl.formatMessage(message, { maxParticipants }), [
    { text: intl.formatMessage({ id: t('mobile.calls_ok'), defaultMessage: 'OK' }), style: 'cancel' },
  ]);
}
