import { memo } from 'react';
import type { ChannelsWithCalls } from '@/calls/views';
import { ChannelItemView, type ChannelItemViewProps } from '@/components/channel/ChannelItemView';
import { General } from '@/constants';
import type { ChannelModel } from '@/database/models/channel';
import { getUserIdFromChannelName } from '@/utils/user/user';
import type { TeamState } from './observe_team';

/** What rows show beside the team's state. */
export interface RowState {
  currentUserId: string;
  /** The one to mark. */
  activeChannelId: string;
  channelsWithCalls: ChannelsWithCalls;
  drafts: ReadonlySet<string>;
  isCustomStatusEnabled: boolean;
  membersCounts: ReadonlyMap<string, number>;
}

interface Props extends ChannelItemViewProps {
  /** Records change in place: another text tells that the row's records have. */
  version: string;
}

/** Draws anew only when one of its values is another. */
export const ChannelRow = memo(({ version, ...props }: Props) => <ChannelItemView {...props} isOnHome />);

/** The plain values of a row. */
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
