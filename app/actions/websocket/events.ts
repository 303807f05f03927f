/** Brings each event of a server to its handler. The handlers load on first use. */
import { WebsocketEvents as E } from '@/constants/websocket_events';
import { handleCallEvent } from '@/managers/calls';
import type { WebSocketMessage } from '@/types/websocket';
import { logError } from '@/utils/log';

type Handler = (serverUrl: string, message: WebSocketMessage) => unknown;
type Find = () => Promise<Handler>;

/** Handlers run side by side, but begin in the order of their events, however long the first of a kind has to load. */
let lastBegun: Promise<unknown> = Promise.resolve();

export function handleWebSocketEvent(serverUrl: string, message: WebSocketMessage): void {
  const find = handlers.get(message.event);
  if (!find) {
    handleCallEvent(serverUrl, message);
    return;
  }
  const finding = find();
  lastBegun = Promise.allSettled([lastBegun, finding]).then(async () => {
    const handle = await finding;
    Promise.resolve(handle(serverUrl, message)).catch((error) => logError(`error on ${message.event}`, error));
  });
  lastBegun.catch((error) => logError(`error on ${message.event}`, error));
}

/** What each event of one module's subject calls. */
const eventsOf = <Module>(
  load: () => Promise<Module>,
  events: Partial<Record<(typeof E)[keyof typeof E], (module: Module) => Handler>>,
): [string, Find][] => Object.entries(events).map(([event, choose]) => [event, async () => choose(await load())]);

const handlers = new Map<string, Find>([
  ...eventsOf(() => import('./post'), {
    [E.POSTED]: (post) => post.handleNewPostEvent,
    [E.EPHEMERAL_MESSAGE]: (post) => post.handleNewPostEvent,
    [E.POST_EDITED]: (post) => post.handlePostEdited,
    [E.POST_DELETED]: (post) => post.handlePostDeleted,
    [E.POST_UNREAD]: (post) => post.handlePostUnread,
    [E.POST_ACKNOWLEDGEMENT_ADDED]: (post) => post.handlePostAcknowledgementAdded,
    [E.POST_ACKNOWLEDGEMENT_REMOVED]: (post) => post.handlePostAcknowledgementRemoved,
  }),
  ...eventsOf(() => import('./reaction'), {
    [E.REACTION_ADDED]: (reaction) => reaction.handleReactionAddedToPostEvent,
    [E.REACTION_REMOVED]: (reaction) => reaction.handleReactionRemovedFromPostEvent,
  }),
  ...eventsOf(() => import('./emoji'), { [E.EMOJI_ADDED]: (emoji) => emoji.handleAddCustomEmoji }),
  ...eventsOf(() => import('./thread'), {
    [E.THREAD_UPDATED]: (thread) => thread.handleThreadUpdatedEvent,
    [E.THREAD_READ_CHANGED]: (thread) => thread.handleThreadReadChangedEvent,
    [E.THREAD_FOLLOW_CHANGED]: (thread) => thread.handleThreadFollowChangedEvent,
  }),
  ...eventsOf(() => import('./channel'), {
    [E.CHANNEL_CREATED]: (channel) => channel.handleChannelCreatedEvent,
    [E.CHANNEL_DELETED]: (channel) => channel.handleChannelDeletedEvent,
    [E.CHANNEL_UNARCHIVED]: (channel) => channel.handleChannelUnarchiveEvent,
    [E.CHANNEL_UPDATED]: (channel) => channel.handleChannelUpdatedEvent,
    [E.CHANNEL_CONVERTED]: (channel) => channel.handleChannelConvertedEvent,
    [E.CHANNEL_VIEWED]: (channel) => channel.handleChannelViewedEvent,
    [E.MULTIPLE_CHANNELS_VIEWED]: (channel) => channel.handleMultipleChannelsViewedEvent,
    [E.CHANNEL_MEMBER_UPDATED]: (channel) => channel.handleChannelMemberUpdatedEvent,
    [E.DIRECT_ADDED]: (channel) => channel.handleDirectAddedEvent,
    [E.GROUP_ADDED]: (channel) => channel.handleDirectAddedEvent,
    [E.USER_ADDED]: (channel) => channel.handleUserAddedToChannelEvent,
    [E.USER_REMOVED]: (channel) => channel.handleUserRemovedFromChannelEvent,
  }),
  ...eventsOf(() => import('./category'), {
    [E.CATEGORY_CREATED]: (category) => category.handleCategoryCreatedEvent,
    [E.CATEGORY_UPDATED]: (category) => category.handleCategoryUpdatedEvent,
    [E.CATEGORY_ORDER_UPDATED]: (category) => category.handleCategoryOrderUpdatedEvent,
    [E.CATEGORY_DELETED]: (category) => category.handleCategoryDeletedEvent,
  }),
  ...eventsOf(() => import('./bookmark'), {
    [E.CHANNEL_BOOKMARK_CREATED]: (bookmark) => bookmark.handleBookmarkAddedOrDeleted,
    [E.CHANNEL_BOOKMARK_DELETED]: (bookmark) => bookmark.handleBookmarkAddedOrDeleted,
    [E.CHANNEL_BOOKMARK_UPDATED]: (bookmark) => bookmark.handleBookmarkEdited,
    [E.CHANNEL_BOOKMARK_SORTED]: (bookmark) => bookmark.handleBookmarkSorted,
  }),
  ...eventsOf(() => import('./team'), {
    [E.LEAVE_TEAM]: (team) => team.handleLeaveTeamEvent,
    [E.UPDATE_TEAM]: (team) => team.handleUpdateTeamEvent,
    [E.ADDED_TO_TEAM]: (team) => team.handleUserAddedToTeamEvent,
    [E.DELETE_TEAM]: (team) => team.handleTeamArchived,
    [E.RESTORE_TEAM]: (team) => team.handleTeamRestored,
  }),
  ...eventsOf(() => import('./user'), {
    [E.USER_UPDATED]: (user) => user.handleUserUpdatedEvent,
    [E.STATUS_CHANGED]: (user) => user.handleStatusChangedEvent,
    [E.TYPING]: (user) => user.handleUserTypingEvent,
  }),
  ...eventsOf(() => import('./role'), {
    [E.ROLE_UPDATED]: (role) => role.handleRoleUpdatedEvent,
    [E.USER_ROLE_UPDATED]: (role) => role.handleUserRoleUpdatedEvent,
    [E.MEMBERROLE_UPDATED]: (role) => role.handleTeamMemberRoleUpdatedEvent,
  }),
  ...eventsOf(() => import('./group'), {
    [E.GROUP_RECEIVED]: (group) => group.handleGroupReceivedEvent,
    [E.GROUP_MEMBER_ADD]: (group) => group.handleGroupMemberAddEvent,
    [E.GROUP_MEMBER_DELETE]: (group) => group.handleGroupMemberDeleteEvent,
    [E.GROUP_ASSOCIATED_TO_TEAM]: (group) => group.handleGroupTeamAssociatedEvent,
    [E.GROUP_DISSOCIATED_TO_TEAM]: (group) => group.handleGroupTeamDissociateEvent,
  }),
  ...eventsOf(() => import('./preference'), {
    [E.PREFERENCE_CHANGED]: (preference) => preference.handlePreferenceChangedEvent,
    [E.PREFERENCES_CHANGED]: (preference) => preference.handlePreferencesChangedEvent,
    [E.PREFERENCES_DELETED]: (preference) => preference.handlePreferencesDeletedEvent,
  }),
  ...eventsOf(() => import('./system'), {
    [E.CONFIG_CHANGED]: (system) => system.handleConfigChangedEvent,
    [E.OPEN_DIALOG]: (system) => system.handleOpenDialogEvent,
  }),
]);
