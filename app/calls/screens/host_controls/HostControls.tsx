/*
 * Feeds `HostControlsView` with live values of the current call and of the database on the call's
 * server, whichever server is on screen. Fallbacks stand in without a call, so the view can still
 * be rendered while its sheet closes.
 */
import { observeFromCurrentCall } from '@/calls/components/observers';
import { observeCallNameDisplay, observeOnCallServer } from '@/calls/screens/call_server';
import { observeConfigBooleanValue } from '@/database/queries/config';
import { withObservables } from '@/hooks/with_observables';
import { HostControlsView } from './HostControlsView';

export const HostControls = withObservables([], () => ({
  serverUrl: observeFromCurrentCall((call) => call?.serverUrl ?? ''),
  channelId: observeFromCurrentCall((call) => call?.channelId ?? ''),
  screenOn: observeFromCurrentCall((call) => call?.screenOn),
  teammateNameDisplay: observeCallNameDisplay(),
  hideGuestTags: observeOnCallServer((database) => observeConfigBooleanValue(database, 'HideGuestTags'), {
    fallback: false,
  }),
}))(HostControlsView);
