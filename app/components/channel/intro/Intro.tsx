/*
 * Picks the introduction that fits a channel and feeds it live data from the database. The channel
 * is looked up by its id. The role names of the user and of the membership can each be a list
 * separated by spaces, so they are joined and split again: 'a b' and 'c' give three names. When
 * the names change, `switchMap` drops the former query for the new one, and a change of
 * `permissions` alone also draws again.
 */
import { Platform } from '@platform/react_native/platform';
import { StyleSheet, View } from 'react-native';
import { combineLatest, switchMap } from 'rxjs';
import { General } from '@/constants';
import type { ChannelModel } from '@/database/models/channel';
import type { RoleModel } from '@/database/models/role';
import { observeChannel, observeMyChannelRoles } from '@/database/queries/channel';
import { queryRolesByNames } from '@/database/queries/role_rows';
import { observeCurrentUserRoles } from '@/database/queries/user';
import { withObservables } from '@/hooks/with_observables';
import { isDMorGM } from '@/utils/channel/channel';
import { DirectChannel } from './DirectChannel';
import { PublicOrPrivateChannel } from './PublicOrPrivateChannel';
import { TownSquare } from './TownSquare';

/**
 * Without a channel the padded box stays, but empty.
 */
function IntroView({ channel, roles }: { channel?: ChannelModel; roles: RoleModel[] }) {
  return <View style={styles.intro}>{channel && <Variant channel={channel} roles={roles} />}</View>;
}

/** The introduction above a channel's first post. */
export const Intro = withObservables(['channelId'], ({ database, channelId }) => ({
  channel: observeChannel(database, channelId),
  roles: combineLatest([observeCurrentUserRoles(database), observeMyChannelRoles(database, channelId)]).pipe(
    switchMap((names) => queryRolesByNames(database, names.join(' ').split(' ')).observeWithColumns(['permissions'])),
  ),
}))(IntroView);

function Variant({ channel, roles }: { channel: ChannelModel; roles: RoleModel[] }) {
  // Comes first, so the variants below only get channels between more than the people of a direct
  // or group message. This one needs no roles.
  if (isDMorGM(channel)) return <DirectChannel channel={channel} />;
  // The name alone isn't enough, as a channel of another type can bear it too.
  const isTownSquare = channel.type === General.OPEN_CHANNEL && channel.name === General.DEFAULT_CHANNEL;
  return isTownSquare ? (
    <TownSquare channel={channel} roles={roles} />
  ) : (
    <PublicOrPrivateChannel channel={channel} roles={roles} />
  );
}

const styles = StyleSheet.create({
  intro: {
    alignItems: 'center',
    alignSelf: 'center',
    marginHorizontal: 'auto',
    marginVertical: 12,
    maxWidth: 600,
    paddingHorizontal: 20,
    paddingTop: Platform.OS === 'ios' ? 150 : 100,
    width: '100%',
  },
});
