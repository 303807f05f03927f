/*
 * Connects the participants' view to the current call, so that each observed value becomes a prop
 * of `ParticipantsListView`. Without a call the server's URL and the channel id still have to be
 * strings, whereas the optional props become undefined.
 */
import { observeCurrentSessionsDict, observeFromCurrentCall } from '@/calls/components/observers';
import { observeCallNameDisplay } from '@/calls/screens/call_server';
import { withObservables } from '@/hooks/with_observables';
import { ParticipantsListView } from './ParticipantsListView';

export const ParticipantsList = withObservables([], () => ({
  sessionsDict: observeCurrentSessionsDict(),
  teammateNameDisplay: observeCallNameDisplay(),
  serverUrl: observeFromCurrentCall((call) => call?.serverUrl ?? ''),
  channelId: observeFromCurrentCall((call) => call?.channelId ?? ''),
  myUserId: observeFromCurrentCall((call) => call?.myUserId),
  mySessionId: observeFromCurrentCall((call) => call?.mySessionId),
  hostId: observeFromCurrentCall((call) => call?.hostId),
  screenOn: observeFromCurrentCall((call) => call?.screenOn),
}))(ParticipantsListView);
