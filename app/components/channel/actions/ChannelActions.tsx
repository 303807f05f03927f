import { StyleSheet, View } from 'react-native';
import { map, of, switchMap } from 'rxjs';
import { ChannelInfoStartButton } from '@/calls/views';
import { OPTIONS_HEIGHT } from '@/components/option/OptionBox';
import { observeChannel } from '@/database/queries/channel';
import { observeCanManageChannelMembers } from '@/database/queries/role';
import { observeCurrentUser } from '@/database/queries/user';
import { withObservables } from '@/hooks/with_observables';
import { isTypeDMorGM } from '@/utils/channel/channel';
import { AddMembersBox } from './AddMembersBox';
import { CopyChannelLinkBox } from './CopyChannelLinkBox';
import { FavoriteBox } from './FavoriteBox';
import { MutedBox } from './MutedBox';
import { SetHeaderBox } from './SetHeaderBox';

export const CHANNEL_ACTIONS_OPTIONS_HEIGHT = OPTIONS_HEIGHT;

interface Props {
  channelId: string;
  /** Whether the row is in the modal with the channel's info. Otherwise it is in a sheet. */
  inModal?: boolean;
  /** Closes the sheet or screen that holds the row. */
  dismissChannelInfo: () => void;
  callsEnabled: boolean;
  isDMorGM: boolean;
  canManageMembers: boolean;
}

function ChannelActionsView({ channelId, inModal = false, dismissChannelInfo, callsEnabled, ...channel }: Props) {
  return (
    <View style={styles.row}>
      <FavoriteBox channelId={channelId} showSnackBar={!inModal} />
      <MutedBox channelId={channelId} showSnackBar={!inModal} />
      {channel.isDMorGM && <SetHeaderBox channelId={channelId} inModal={inModal} />}
      {channel.canManageMembers && <AddMembersBox channelId={channelId} inModal={inModal} />}
      {!channel.isDMorGM && !callsEnabled && (
        <CopyChannelLinkBox channelId={channelId} onAnimationEnd={inModal ? undefined : dismissChannelInfo} />
      )}
      {callsEnabled && <ChannelInfoStartButton channelId={channelId} dismissChannelInfo={dismissChannelInfo} />}
    </View>
  );
}

/** A row of boxes with the most frequent actions on a channel. */
export const ChannelActions = withObservables(['channelId'], ({ database, channelId }) => ({
  isDMorGM: observeChannel(database, channelId).pipe(map((channel) => isTypeDMorGM(channel?.type))),
  canManageMembers: observeCurrentUser(database).pipe(
    switchMap((user) => (user ? observeCanManageChannelMembers(database, channelId, user) : of(false))),
  ),
}))(ChannelActionsView);

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
});
