/** Alerts and questions about a call's recording. Each alert shows only if its notice is due, and then once. */
import { Alert } from '@platform/react_native/alert';
import type { IntlShape, MessageDescriptor } from 'react-intl';
import { spendNotice } from '@/calls/state/notices';
import { CallSubjects } from '@/calls/utils/alerts';
import { t } from '@/i18n/messages';
import { leaveCall } from './join';

/**
 * Holds descriptors, not finished texts: the constants are built when the module loads, before
 * there is an `intl` to format them with.
 */
type Texts = Record<'title' | 'message', MessageDescriptor>;

/** Tells the user that the call is recorded. Everybody but the host can leave from here. */
export function recordingAlert(
  intl: IntlShape,
  { isHost, transcriptionsEnabled }: { isHost: boolean; transcriptionsEnabled: boolean },
): void {
  // Host and participants spend the same notice. A second call finds it spent and returns before
  // any text is formatted.
  if (!spendNotice('recording')) return;
  if (isHost) {
    // The host gets a single button to dismiss the alert, and no way to leave from here.
    tell(transcriptionsEnabled ? HOST_TRANSCRIBES : HOST_RECORDS, intl);
    return;
  }
  const { formatMessage } = intl;
  // Both texts say that staying means consent, so they belong to the alert that also offers to
  // leave.
  const { title, message } = transcriptionsEnabled ? IS_TRANSCRIBED : IS_RECORDED;
  const leave = formatMessage({ id: t('mobile.calls_leave'), defaultMessage: 'Leave' });
  const stay = formatMessage({ id: t('mobile.calls_okay'), defaultMessage: 'Okay' });
  // Okay has no handler: pressing it just closes the alert, and the user stays in the call. `as
  // const` keeps the style a literal type, where a plain `string` would be too wide for a button.
  const answers = [{ text: leave, style: 'destructive' as const, onPress: () => leaveCall() }, { text: stay }];
  Alert.alert(formatMessage(title), formatMessage(message), answers, { subject: CallSubjects.RECORDING });
}

/**
 * Shows nothing unless the notice is due. `stopCallRecording` calls
 * `needsRecordingWillBePostedAlert` before it sends its request.
 */
export function recordingWillBePostedAlert(intl: IntlShape): void {
  if (spendNotice('willBePosted')) tell(WILL_BE_POSTED, intl);
}

/**
 * Takes no error, so the text is the same whatever went wrong. As the notice is spent by the first
 * alert, several reports of one failure don't pile up.
 */
export function recordingErrorAlert(intl: IntlShape): void {
  if (spendNotice('error')) tell(HAS_FAILED, intl);
}

/** Resolves to whether the user wants to stop the recording. */
export function stopRecordingConfirmationAlert(
  { formatMessage }: IntlShape,
  { transcriptionsEnabled }: { transcriptionsEnabled: boolean },
) {
  const { title, message } = transcriptionsEnabled ? STOP_TRANSCRIBING : STOP_RECORDING;
  const cancel = formatMessage({ id: t('mobile.calls_cancel'), defaultMessage: 'Cancel' });
  // The button reads the same with and without transcriptions. Only the title and the message
  // above tell the two cases apart.
  const stop = formatMessage({ id: t('mobile.calls_host_rec_stop_confirm'), defaultMessage: 'Stop recording' });
  // Only the two buttons call `answer`, so the caller waits for as long as the question is open.
  // The promise never carries the stop itself: the caller has to send that request after a true.
  return new Promise<boolean>((answer) => {
    const answers = [
      { text: cancel, style: 'cancel' as const, onPress: () => answer(false) },
      { text: stop, style: 'destructive' as const, onPress: () => answer(true) },
    ];
    Alert.alert(formatMessage(title), formatMessage(message), answers, { subject: CallSubjects.STOP_RECORDING });
  });
}

/**
 * For alerts that ask nothing. The one button has no handler, so nothing follows from pressing it.
 */
function tell({ title, message }: Texts, { formatMessage }: IntlShape) {
  const dismiss = formatMessage({ id: t('mobile.calls_dismiss'), defaultMessage: 'Dismiss' });
  Alert.alert(formatMessage(title), formatMessage(message), [{ text: dismiss }]);
}

/**
 * These constants stand below the functions that read them. That works because the functions run
 * only after the whole module has been evaluated. Reading one at the top level further up would
 * throw.
 */
const HOST_RECORDS: Texts = {
  title: { id: t('mobile.calls_host_rec_title'), defaultMessage: 'You are recording' },
  message: {
    id: t('mobile.calls_host_rec'),
    defaultMessage:
      'You are recording this meeting. Consider letting everyone know that this meeting is being recorded.',
  },
};
/**
 * Chosen for the host when `transcriptionsEnabled` is true, in place of `HOST_RECORDS`.
 */
const HOST_TRANSCRIBES: Texts = {
  title: { id: t('mobile.calls_host_transcription_title'), defaultMessage: 'Recording and transcription has started' },
  message: {
    id: t('mobile.calls_host_transcription'),
    defaultMessage: 'Consider letting everyone know that this meeting is being recorded and transcribed.',
  },
};
/**
 * Speaks of the host in the third person and of consent, so it doesn't suit the host's own alert.
 */
const IS_RECORDED: Texts = {
  title: { id: t('mobile.calls_participant_rec_title'), defaultMessage: 'Recording is in progress' },
  message: {
    id: t('mobile.calls_participant_rec'),
    defaultMessage:
      'The host has started recording this meeting. By staying in the meeting you give consent to being recorded.',
  },
};
/**
 * Extends the consent to the transcription. It must therefore go with `transcriptionsEnabled`, or
 * participants would agree to less than what happens.
 */
const IS_TRANSCRIBED: Texts = {
  title: {
    id: t('mobile.calls_participant_transcription_title'),
    defaultMessage: 'Recording and transcription is in progress',
  },
  message: {
    id: t('mobile.calls_participant_transcription'),
    defaultMessage:
      'The host has started recording and transcription for this meeting. By staying in the meeting, you give consent to being recorded and transcribed.',
  },
};
/**
 * Says that processing goes on, because the recording isn't in the thread yet when this shows.
 */
const WILL_BE_POSTED: Texts = {
  title: { id: t('mobile.calls_host_rec_stopped_title'), defaultMessage: 'Recording has stopped. Processing...' },
  message: {
    id: t('mobile.calls_host_rec_stopped'),
    defaultMessage: "You can find the recording in this call's chat thread once it's finished processing.",
  },
};
const HAS_FAILED: Texts = {
  title: { id: t('mobile.calls_host_rec_error_title'), defaultMessage: 'Something went wrong with the recording' },
  message: {
    id: t('mobile.calls_host_rec_error'),
    defaultMessage: 'Please try to record again. You can also contact your system admin for troubleshooting help.',
  },
};
/**
 * Ends in a question, which the buttons of `stopRecordingConfirmationAlert` answer.
 */
const STOP_RECORDING: Texts = {
  title: { id: t('mobile.calls_host_rec_stop_title'), defaultMessage: 'Stop recording' },
  message: {
    id: t('mobile.calls_host_rec_stop_body'),
    defaultMessage:
      'The call recording will be processed and posted in the call thread. Are you sure you want to stop the recording?',
  },
};
/**
 * Names both kinds of files, since the one stop ends the recording and the transcription together.
 */
const STOP_TRANSCRIBING: Texts = {
  title: { id: t('mobile.calls_host_rec_trans_stop_title'), defaultMessage: 'Stop recording and transcription' },
  message: {
    id: t('mobile.calls_host_rec_trans_stop_body'),
    defaultMessage:
      'The call recording and transcription files will be processed and posted in the call thread. Are you sure you want to stop the recording and transcription?',
  },
};
