/*
 * Connects `HostControlsView` to the current call. The server, channel and shared screen are read
 * from the call itself, and the display settings from the server it runs on, so whoever opens the
 * controls needn't pass them.
 */
import { observeCallNameDisplay, observeOnCallServer } from '@/calls/call_server';
import { observeFromCurrentCall } from '@/components/call/observers';
import { observeConfigBooleanValue } from '@/database/queries/config';
import { withObservables } from '@/hooks/with_observables';
import { HostControlsView } from './HostControlsView';

export const HostControls = withObservables([], () => ({
  serverUrl: observeFromCurrentCall((call) => call?.serverUrl ?? ''),
  channelId: observeFromCurrentCall((call) => call?.channelId ?? ''),
  screenOn: observeFromCurrentCall((call) => call?.screenOn),
  teammateNameDisplay: observeCallNameDisplay(),
  hideGuestTags: observeOnCallServer((database) => observeConfigBooleanValue(database, 'HideGuestTags'), false),
}))(HostControlsView);
