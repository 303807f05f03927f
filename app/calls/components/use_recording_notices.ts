/*
 * Turns the recording state of the current call into alerts, and looks again whenever that state,
 * the host role or the transcription setting changes.
 */
import { useEffect } from 'react';
import { useIntl } from 'react-intl';
import { recordingAlert, recordingErrorAlert, recordingWillBePostedAlert } from '@/calls/actions/recording_alerts';
import { isHostOf } from './observers';
import { useCallsConfig, useCurrentCall } from './use_call_stores';

/** Shows the alerts about the current call's recording. Each is shown once, even if several components use this. */
export function useRecordingNotices(): void {
  const intl = useIntl();
  const recording = useCurrentCall((call) => call?.recState);
  const isHost = useCurrentCall(isHostOf);
  const { EnableTranscriptions } = useCallsConfig(useCurrentCall((call) => call?.serverUrl ?? ''));

  useEffect(() => {
    if (!recording) return;
    // Everyone in the call is told while a recording runs, which means it has a start but no end.
    if (recording.start_at && !recording.end_at)
      recordingAlert(intl, { isHost, transcriptionsEnabled: EnableTranscriptions });
    // The rest is for the host alone. An error is reported in addition to either of the other
    // alerts.
    if (!isHost) return;
    if (recording.start_at && recording.end_at) recordingWillBePostedAlert(intl);
    if (recording.err) recordingErrorAlert(intl);
  }, [recording, isHost, EnableTranscriptions, intl]);
}
