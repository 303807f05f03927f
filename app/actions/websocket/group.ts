/**
 * Handles events about groups. If an event can't be stored, fetches the groups of the team, channel or user that it
 * names.
 */
import { fetchGroupsForChannel, fetchGroupsForMember, fetchGroupsForTeam } from '@/actions/remote/group';
import { WebsocketEvents } from '@/constants/websocket_events';
import { DatabaseManagerSingleton, type ServerDatabase } from '@/database/manager/database_manager';
import {
  deleteGroupMembershipById,
  deleteGroupTeamById,
  transformGroupMembershipRecord,
  transformGroupTeamRecord,
} from '@/database/operator/group';
import { getRawRecordPairs } from '@/database/operator/records';
import { generateGroupAssociationId } from '@/database/queries/group';
import type { ApiGroup, ApiGroupMembership } from '@/types/group';
import type { WebsocketEventMessage } from '@/types/websocket';
import { logError } from '@/utils/log';

const { GROUP_ASSOCIATED_TO_TEAM, GROUP_DISSOCIATED_TO_TEAM, GROUP_MEMBER_ADD, GROUP_MEMBER_DELETE, GROUP_RECEIVED } =
  WebsocketEvents;

interface GroupTeam {
  group_id: string;
  team_id: string;
}

export const handleGroupReceivedEvent = (serverUrl: string, message: WebsocketEventMessage) =>
  handle<ApiGroup>(GROUP_RECEIVED, serverUrl, {
    message,
    field: 'group',
    work: (group, { operator }) => operator.handleGroups({ groups: [group], prepareRecordsOnly: false }),
  });

export const handleGroupMemberAddEvent = (serverUrl: string, message: WebsocketEventMessage) =>
  handle<ApiGroupMembership>(GROUP_MEMBER_ADD, serverUrl, {
    message,
    field: 'group_member',
    work: (member, { operator }) => {
      const { group_id, user_id } = member;
      const createRaws = getRawRecordPairs([{ group_id, user_id }]);
      const models = operator.prepareRecords({ createRaws, transformer: transformGroupMembershipRecord });
      return operator.batchRecords(models, 'handleGroupMemberAddEvent');
    },
  });

export const handleGroupMemberDeleteEvent = (serverUrl: string, message: WebsocketEventMessage) =>
  handle<ApiGroupMembership>(GROUP_MEMBER_DELETE, serverUrl, {
    message,
    field: 'group_member',
    work: (member, { database }) =>
      deleteGroupMembershipById(database, generateGroupAssociationId(member.group_id, member.user_id)),
  });

export const handleGroupTeamAssociatedEvent = (serverUrl: string, message: WebsocketEventMessage) =>
  handle<GroupTeam>(GROUP_ASSOCIATED_TO_TEAM, serverUrl, {
    message,
    field: 'group_team',
    work: (link, { operator }) => {
      const { group_id, team_id } = link;
      const createRaws = getRawRecordPairs([{ group_id, team_id }]);
      const models = operator.prepareRecords({ createRaws, transformer: transformGroupTeamRecord });
      return operator.batchRecords(models, 'handleGroupTeamAssociatedEvent');
    },
  });

export const handleGroupTeamDissociateEvent = (serverUrl: string, message: WebsocketEventMessage) =>
  handle<GroupTeam>(GROUP_DISSOCIATED_TO_TEAM, serverUrl, {
    message,
    field: 'group_team',
    work: (link, { database }) =>
      deleteGroupTeamById(database, generateGroupAssociationId(link.group_id, link.team_id)),
  });

/** Reads the record from the event's `field`, which holds JSON text, and runs `work`. Does nothing without it. */
async function handle<Payload>(
  event: string,
  serverUrl: string,
  {
    message,
    field,
    work,
  }: {
    message: WebsocketEventMessage;
    field: string;
    work: (payload: Payload, server: ServerDatabase) => Promise<unknown>;
  },
): Promise<void> {
  const text = message.data?.[field];
  if (!text) return;
  try {
    const payload: Payload = JSON.parse(String(text));
    await work(payload, DatabaseManagerSingleton.getServerDatabaseAndOperator(serverUrl));
  } catch (error) {
    logError(`Group WS: ${event}`, error, message.broadcast);
    const { team_id, channel_id, user_id } = message.broadcast;
    if (team_id) void fetchGroupsForTeam(serverUrl, team_id);
    if (channel_id) void fetchGroupsForChannel(serverUrl, channel_id);
    if (user_id) void fetchGroupsForMember(serverUrl, user_id);
  }
}
