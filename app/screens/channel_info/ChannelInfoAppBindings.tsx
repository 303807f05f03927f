/*
 * Lists a row for each binding that apps register at the channel header and runs the app's call
 * when one is pressed. The call and the closing of the modal start together, and the call's
 * outcome is carried out only when both are done.
 */
import { postEphemeralCallResponseForChannel } from '@/actions/remote/apps';
import { readOptionIcon } from '@/components/option/OptionIcon';
import { OptionItem } from '@/components/option/OptionItem';
import { AppBindingLocations } from '@/constants/apps';
import { observeCurrentTeamId } from '@/database/queries/system';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useAppBinding } from '@/hooks/use_app_binding';
import { withObservables } from '@/hooks/with_observables';
import { AppsManagerSingleton } from '@/managers/apps_manager';
import type { AppBinding, AppCallResponse } from '@/types/app';

interface Props {
  channelId: string;
  serverUrl: string;
  dismissChannelInfo: () => Promise<void>;
  /**
   * Sent along with the channel's id as the context of the call. It is the current team, not one
   * read from the channel.
   */
  teamId: string;
  bindings: readonly AppBinding[];
}

function ChannelInfoAppBindingsView({ channelId, serverUrl, dismissChannelInfo, teamId, bindings }: Props) {
  // Serves successes and errors alike, so in both cases the app's message ends up as an ephemeral
  // post in the channel.
  const tell = (response: AppCallResponse, message: string) =>
    postEphemeralCallResponseForChannel(serverUrl, response, { message, channelId });
  const call = useAppBinding({ channel_id: channelId, team_id: teamId }, { onSuccess: tell, onError: tell });
  const press = usePreventDoubleTap(async (binding: AppBinding) => {
    // Starting both at once spares the user the wait for the app before the screen closes. The
    // call yields a function that completes it; should either promise reject, that function isn't
    // run.
    const [finish] = await Promise.all([call(binding), dismissChannelInfo()]);
    await finish();
  });
  // The key joins app and location, so app 'weather' at 'now' gives 'weathernow'. Missing parts
  // count as empty text.
  return bindings.map((binding) => (
    <OptionItem
      key={`${binding.app_id ?? ''}${binding.location ?? ''}`}
      type="default"
      action={() => press(binding)}
      icon={readOptionIcon(binding.icon)}
      label={binding.label ?? ''}
    />
  ));
}

/** The entries that apps add to the channel's info. An app answers with a post in the channel, so the screen closes. */
export const ChannelInfoAppBindings = withObservables(['serverUrl'], ({ database, serverUrl }) => ({
  teamId: observeCurrentTeamId(database),
  bindings: AppsManagerSingleton.observeBindings(serverUrl, AppBindingLocations.CHANNEL_HEADER_ICON),
}))(ChannelInfoAppBindingsView);
