/*
 * Turns the current call into the commands behind its buttons: the participants' sheet, the call's
 * thread and the recording. Requests go to the call's own server, which may differ from the one on
 * screen. Failures of the thread and of the recording are shown in an alert. A recording command
 * that doesn't apply is `undefined`, so a caller can tell from the result which button to show.
 */
import { useIsInFront } from '@platform/navigation/use_is_in_front';
import { useIntl } from 'react-intl';
import { Alert } from 'react-native';
import { attemptLocally } from '@/actions/attempt';
import { fetchPostThread } from '@/actions/remote/post';
import { activateServer } from '@/actions/remote/server';
import { stopRecordingConfirmationAlert } from '@/calls/actions/recording_alerts';
import { startCallRecording, stopCallRecording } from '@/calls/actions/requests';
import { useCallsConfig } from '@/calls/components/use_call_stores';
import { isRecording, isRecordingAhead, type ShownCall } from '@/calls/screens/call_screen/shown_call';
import { PARTICIPANTS, RECORD, STOP_RECORDING } from '@/calls/utils/texts';
import { Screens } from '@/constants';
import { getPostById } from '@/database/queries/post';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { dismissAllModalsAndPopToScreen, dismissBottomSheet, openAsBottomSheet } from '@/navigation/navigation';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { useTheme } from '@/theme/theme_context';
import { alertFailedChange } from '@/utils/alerts';
import { type CatalogueText, getErrorMessage } from '@/utils/server/client_error';

export const CALL_THREAD = { id: t('mobile.calls_call_thread'), defaultMessage: 'Call Thread' };

/**
 * Returns what the buttons of a call do. Commands that are also in the menu close it first. Only the host gets
 * `startRecording` or `stopRecording`, depending on whether the call is being recorded.
 */
export function useCommands(call: ShownCall, { isHost }: { isHost: boolean }) {
  const intl = useIntl();
  const theme = useTheme();
  const shownServerUrl = useServerUrl();
  const isInFront = useIsInFront();
  const { serverUrl, channelId, threadId } = call;
  const { EnableRecordings, EnableTranscriptions } = useCallsConfig(serverUrl);

  const openParticipants = () =>
    openAsBottomSheet({
      closeButtonId: 'close-call-participants',
      props: {},
      screen: Screens.CALL_PARTICIPANTS,
      theme,
      title: intl.formatMessage(PARTICIPANTS),
    });

  const openCallThread = usePreventDoubleTap(async () => {
    // Fetching and closing the menu run side by side, and both end before an alert or a new screen
    // appears. A stored thread yields no `error`, so it opens even if the fetch fails.
    const [{ error }] = await Promise.all([prepareThread(serverUrl, threadId), dismissBottomSheet()]);
    // The user may have gone elsewhere during the wait, and opening the thread would pull them
    // away.
    if (!isInFront()) return;
    if (error) return Alert.alert('', getErrorMessage(error, intl));
    // The thread belongs to the call's server, so that one must be active before the thread's
    // screen opens. If the switch doesn't succeed, nothing is opened.
    if (serverUrl !== shownServerUrl && !(await activateServer(serverUrl, 'Server Switch'))) return;
    EphemeralStoreSingleton.setCurrentThreadId(threadId);
    // Clears the channel's name that a thread on screen may still have in its top bar.
    const options = { topBar: { subtitle: { text: '' } } };
    await dismissAllModalsAndPopToScreen(Screens.THREAD, intl.formatMessage(CALL_THREAD), {
      passProps: { rootId: threadId },
      options,
    });
  });

  // `label` names the failed command in the alert. The menu is closed before the request, so it
  // isn't in the way of that alert.
  async function switchRecording(request: typeof startCallRecording, label: CatalogueText) {
    await dismissBottomSheet();
    alertFailedChange(intl, await request(serverUrl, channelId), label);
  }

  const startRecording = usePreventDoubleTap(() => switchRecording(startCallRecording, RECORD));

  // The question comes before the menu is closed, so whoever declines finds the menu still open.
  const stopRecording = usePreventDoubleTap(async () => {
    if (await stopRecordingConfirmationAlert(intl, { transcriptionsEnabled: EnableTranscriptions }))
      await switchRecording(stopCallRecording, STOP_RECORDING);
  });

  const mayRecord = isHost && EnableRecordings;
  // A requested recording counts as under way, so it can be stopped but not requested twice. With
  // `init_at` 1 and `start_at` 0 the host gets `stopRecording`; once `end_at` is set,
  // `startRecording` is back.
  const isUnderWay = isRecording(call) || isRecordingAhead(call);
  return {
    openParticipants,
    openCallThread,
    startRecording: mayRecord && !isUnderWay ? startRecording : undefined,
    stopRecording: mayRecord && isUnderWay ? stopRecording : undefined,
  };
}

/**
 * Fetches the thread's newest replies. Waits for them only if the thread's first post isn't stored, without which the
 * screen would be empty.
 */
const prepareThread = (serverUrl: string, rootId: string) =>
  attemptLocally('error on prepareThread', serverUrl, async ({ database }) => {
    // Started without waiting, so it runs on while a stored post lets the thread open at once.
    // Otherwise the pending fetch is returned, and its `error` reaches `openCallThread`.
    const fetched = fetchPostThread(serverUrl, rootId);
    return (await getPostById(database, rootId)) ? {} : fetched;
  });
