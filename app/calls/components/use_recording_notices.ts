import { useEffect } from 'react';
import { useIntl } from 'react-intl';
import { recordingAlert, recordingErrorAlert, recordingWillBePostedAlert } from '@/calls/actions/recording_alerts';
import { isHostOf } from './observers';
import { useCallsConfig, useFromCurrentCall } from './use_call_stores';

/** Tells of the current call's recording. However many use this at a time, each notice shows once. */
export function useRecordingNotices(): void {
  const intl = useIntl();
  const recording = useFromCurrentCall((call) => call?.recState);
  const isHost = useFromCurrentCall(isHostOf);
  const { EnableTranscriptions } = useCallsConfig(useFromCurrentCall((call) => call?.serverUrl ?? ''));

  useEffect(() => {
    if (!recording) return;
    if (recording.start_at && !recording.end_at)
      recordingAlert(intl, { isHost, transcriptionsEnabled: EnableTranscriptions });
    if (!isHost) return;
    if (recording.start_at && recording.end_at) recordingWillBePostedAlert(intl);
    if (recording.err) recordingErrorAlert(intl);
  }, [recording, isHost, EnableTranscriptions, intl]);
}
