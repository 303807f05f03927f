import { memo } from 'react';
import type { ChannelsWithCalls } from '@/calls/views';
import { ChannelItemView, type ChannelItemViewProps } from '@/components/channel/ChannelItemView';
import { General } from '@/constants';
import type { ChannelModel } from '@/database/models/channel';
import { getUserIdFromChannelName } from '@/utils/user/user';
import type { TeamState } from './observe_team_state';

/** What the rows show in addition to the team's state. */
export interface RowState {
  currentUserId: string;
  /** The id of the channel whose row is highlighted. */
  activeChannelId: string;
  channelsWithCalls: ChannelsWithCalls;
  drafts: ReadonlySet<string>;
  isCustomStatusEnabled: boolean;
  membersCounts: ReadonlyMap<string, number>;
  /** The ids of the channels with a message that couldn't be sent. */
  unsent: ReadonlySet<string>;
}

interface Props extends ChannelItemViewProps {
  /** Records change in place, so `memo` can't see it. This text changes whenever one of the row's records does. */
  version: string;
}

/** Is only drawn again when one of its values changes. */
export const ChannelRow = memo(({ version, ...props }: Props) => <ChannelItemView {...props} isOnHome />);

/** The values that `ChannelRow` needs for a channel. */
export function rowValues(channel: ChannelModel, team: TeamState, state: RowState) {
  const { id, deleteAt, displayName, name, shared, type } = channel;
  const myChannel = team.myChannels.get(id);
  const teammate =
    type === General.DM_CHANNEL ? team.partners[getUserIdFromChannelName(state.currentUserId, name)] : undefined;
  const look = [displayName, name, type, shared, deleteAt];
  const person = teammate && [
    teammate.status,
    teammate.lastPictureUpdate,
    teammate.deleteAt,
    teammate.columnValue('props'),
  ];
  return {
    channel,
    currentUserId: state.currentUserId,
    hasCall: id in state.channelsWithCalls,
    hasDraft: state.drafts.has(id),
    hasUnsent: state.unsent.has(id),
    isActive: id === state.activeChannelId,
    isCustomStatusEnabled: state.isCustomStatusEnabled,
    isMuted: team.notifyProps[id]?.mark_unread === General.MENTION,
    isUnread: myChannel?.isUnread,
    membersCount: state.membersCounts.get(id),
    mentionsCount: myChannel?.mentionsCount,
    teammate,
    version: JSON.stringify([look, person]),
  };
}
