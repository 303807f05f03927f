/**
 * Passes each websocket event to its handler, whose module loads on first use.
 *
 * Events about the same subject are handled one after the other, in the order in which they arrive; events about other
 * subjects don't wait for them. So a handler should only await a request if nothing else about its subject can be
 * handled without the answer. If a handler returns the `error` of a failed request, a resync follows.
 */
import { loadOnce } from '@platform/device/load_patiently';
import { about, inOrderOfEvents, inOrderWithAlike, type Subject } from '@/actions/order';
import { orResync } from '@/actions/resync';
import { keepWishes } from '@/actions/wish/wish';
import { handleCallEvent } from '@/calls/calls';
import { WebsocketEvents as E } from '@/constants/websocket_events';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import type { WebsocketEventMessage } from '@/types/websocket';
import { logError } from '@/utils/log';
import { ensureString, safeParseJSON } from '@/utils/values';

type Handler = (serverUrl: string, message: WebsocketEventMessage) => Promise<unknown>;
type About = (message: WebsocketEventMessage) => Subject | Subject[];

interface Route {
  subjectsOf: About;
  find(): Promise<Handler>;
}

/** Events about posts, which may come by the hundred. Those that wait for their channel's turn are handled together. */
const ABOUT_POSTS: string[] = [
  ...[E.POSTED, E.EPHEMERAL_MESSAGE, E.POST_EDITED, E.POST_DELETED],
  ...[E.REACTION_ADDED, E.REACTION_REMOVED, E.THREAD_UPDATED],
];

/**
 * When more than this many events are waiting, live queries only run again after so many milliseconds, so that the
 * store can catch up.
 */
const BACKLOG = { events: 5, ms: 150 };

/** The number of events that are being handled or waiting. */
let waiting = 0;

/** Resolves when the event was handled. Logs the errors of handlers. */
export async function handleWebSocketEvent(serverUrl: string, message: WebsocketEventMessage): Promise<void> {
  const handling = ABOUT_POSTS.includes(message.event)
    ? handlePostEvent(serverUrl, message)
    : handleByRoute(serverUrl, message);
  if (!handling) return handleCallEvent(serverUrl, message);
  waiting++;
  try {
    await handling;
  } catch (error) {
    logError(`error on ${message.event}`, error);
  } finally {
    waiting--;
  }
}

const loadPostEvents = loadOnce(() => import('./post_events'));

const handlePostEvent = (serverUrl: string, message: WebsocketEventMessage) =>
  inOrderWithAlike(serverUrl, itsChannelAndThread(message), {
    event: message,
    handle: (messages) =>
      inBacklog(serverUrl, async () => {
        const { handlePostEvents } = await loadPostEvents();
        return handlePostEvents(serverUrl, messages);
      }),
  });

/** Gives undefined if the event has no route. */
function handleByRoute(serverUrl: string, message: WebsocketEventMessage) {
  const route = routes.get(message.event);
  const handle = async (part: WebsocketEventMessage) => (await route?.find())?.(serverUrl, part);
  return (
    route &&
    Promise.all(
      byChannel(message).map((part) =>
        inOrderOfEvents(serverUrl, [route.subjectsOf(part)].flat(), () => inBacklog(serverUrl, () => handle(part))),
      ),
    )
  );
}

/** Runs a handler, and holds live queries back while many events are waiting. */
async function inBacklog(serverUrl: string, handle: () => Promise<unknown>): Promise<void> {
  if (waiting > BACKLOG.events)
    DatabaseManagerSingleton.serverDatabases[serverUrl]?.database.holdLiveQueries(BACKLOG.ms);
  await orResync(serverUrl, handle());
  await keepWishes(serverUrl);
}

/** Splits an event about several channels, so that none of them waits for another. */
function byChannel(message: WebsocketEventMessage): WebsocketEventMessage[] {
  if (message.event !== E.MULTIPLE_CHANNELS_VIEWED) return [message];
  return Object.keys(message.data.channel_times ?? {}).map((channel_id) => ({ ...message, data: { channel_id } }));
}

const itsChannel = ({ data, broadcast }: WebsocketEventMessage) =>
  about.channel(
    ensureString(data.channel_id) ||
      broadcast.channel_id ||
      ensureString(read(data.channel).id ?? read(data.post ?? data.channelMember).channel_id),
  );

/**
 * The channels that the user loses go one after the other: what a tablet opens in place of one might be the next to go.
 * An event that the user alone gets is about their own removal.
 */
const itsGoingChannel: About = (message) =>
  message.event === E.CHANNEL_DELETED || message.broadcast.user_id
    ? [itsChannel(message), about.going()]
    : itsChannel(message);

const itsTeam: About = ({ data }) =>
  about.team(ensureString(data.team_id ?? read(data.team).id ?? read(data.member).team_id));

const itsUser: About = ({ data }) => about.user(ensureString(data.user_id ?? read(data.user).id));

/** Other events about a user tell no status: one that is being fetched counts all the same. */
const itsUserAndStatus: About = ({ data }) => {
  const id = ensureString(data.user_id);
  return [about.user(id), about.status(id)];
};

const itsTypist: About = ({ data }) => about.typing(ensureString(data.user_id));

const itsThread: About = ({ data }) => about.thread(ensureString(data.thread_id));

/** The channel of an event about posts. An event that contains a whole thread is about the thread, too. */
function itsChannelAndThread(message: WebsocketEventMessage): [Subject, ...Subject[]] {
  if (!message.data.thread) return [itsChannel(message)];
  const { id, post } = read(message.data.thread);
  return [about.channel(ensureString(read(post).channel_id)), about.thread(ensureString(id))];
}

/** Reads a record, which the server sends as an object or as JSON text. */
const read = (value: unknown): Record<string, unknown> =>
  Object(typeof value === 'string' ? safeParseJSON(value) : value);

/**
 * Makes the routes of one module's events. `subjectsOf` tells what an event is about, and `events` which function of
 * the module handles it.
 */
const eventsOf = <Module>(
  subjectsOf: About,
  load: () => Promise<Module>,
  events: Partial<Record<(typeof E)[keyof typeof E], (module: Module) => Handler>>,
): [string, Route][] => {
  const get = loadOnce(load);
  return Object.entries(events).map(([event, choose]) => [
    event,
    { subjectsOf, find: async () => choose(await get()) },
  ]);
};

const routes = new Map<string, Route>([
  ...eventsOf(itsChannel, () => import('./post'), {
    [E.POST_UNREAD]: (post) => post.handlePostUnread,
    [E.POST_ACKNOWLEDGEMENT_ADDED]: (post) => post.handlePostAcknowledgementAdded,
    [E.POST_ACKNOWLEDGEMENT_REMOVED]: (post) => post.handlePostAcknowledgementRemoved,
  }),
  ...eventsOf(about.emoji, () => import('./emoji'), { [E.EMOJI_ADDED]: (emoji) => emoji.handleAddCustomEmoji }),
  ...eventsOf(itsThread, () => import('./thread'), {
    [E.THREAD_READ_CHANGED]: (thread) => thread.handleThreadReadChangedEvent,
    [E.THREAD_FOLLOW_CHANGED]: (thread) => thread.handleThreadFollowChangedEvent,
  }),
  ...eventsOf(itsChannel, () => import('./channel'), {
    [E.CHANNEL_CREATED]: (channel) => channel.handleChannelCreatedEvent,
    [E.CHANNEL_UNARCHIVED]: (channel) => channel.handleChannelUnarchiveEvent,
    [E.CHANNEL_UPDATED]: (channel) => channel.handleChannelUpdatedEvent,
    [E.CHANNEL_CONVERTED]: (channel) => channel.handleChannelConvertedEvent,
    [E.CHANNEL_VIEWED]: (channel) => channel.handleChannelViewedEvent,
    [E.MULTIPLE_CHANNELS_VIEWED]: (channel) => channel.handleChannelViewedEvent,
    [E.CHANNEL_MEMBER_UPDATED]: (channel) => channel.handleChannelMemberUpdatedEvent,
    [E.DIRECT_ADDED]: (channel) => channel.handleDirectAddedEvent,
    [E.GROUP_ADDED]: (channel) => channel.handleDirectAddedEvent,
    [E.USER_ADDED]: (channel) => channel.handleUserAddedToChannelEvent,
  }),
  ...eventsOf(itsGoingChannel, () => import('./channel'), {
    [E.CHANNEL_DELETED]: (channel) => channel.handleChannelDeletedEvent,
    [E.USER_REMOVED]: (channel) => channel.handleUserRemovedFromChannelEvent,
  }),
  ...eventsOf(about.categories, () => import('./category'), {
    [E.CATEGORY_CREATED]: (category) => category.handleCategoryCreatedEvent,
    [E.CATEGORY_UPDATED]: (category) => category.handleCategoryUpdatedEvent,
    [E.CATEGORY_ORDER_UPDATED]: (category) => category.handleCategoryOrderUpdatedEvent,
    [E.CATEGORY_DELETED]: (category) => category.handleCategoryDeletedEvent,
  }),
  ...eventsOf(itsChannel, () => import('./bookmark'), {
    [E.CHANNEL_BOOKMARK_CREATED]: (bookmark) => bookmark.handleBookmarkAddedOrDeleted,
    [E.CHANNEL_BOOKMARK_DELETED]: (bookmark) => bookmark.handleBookmarkAddedOrDeleted,
    [E.CHANNEL_BOOKMARK_UPDATED]: (bookmark) => bookmark.handleBookmarkEdited,
    [E.CHANNEL_BOOKMARK_SORTED]: (bookmark) => bookmark.handleBookmarkSorted,
  }),
  ...eventsOf(itsTeam, () => import('./team'), {
    [E.LEAVE_TEAM]: (team) => team.handleLeaveTeamEvent,
    [E.UPDATE_TEAM]: (team) => team.handleUpdateTeamEvent,
    [E.ADDED_TO_TEAM]: (team) => team.handleUserAddedToTeamEvent,
    [E.DELETE_TEAM]: (team) => team.handleTeamArchived,
    [E.RESTORE_TEAM]: (team) => team.handleTeamRestored,
  }),
  ...eventsOf(itsUser, () => import('./user'), {
    [E.USER_UPDATED]: (user) => user.handleUserUpdatedEvent,
  }),
  ...eventsOf(itsUserAndStatus, () => import('./user'), {
    [E.STATUS_CHANGED]: (user) => user.handleStatusChangedEvent,
  }),
  ...eventsOf(itsTypist, () => import('./user'), { [E.TYPING]: (user) => user.handleUserTypingEvent }),
  ...eventsOf(about.roles, () => import('./role'), { [E.ROLE_UPDATED]: (role) => role.handleRoleUpdatedEvent }),
  ...eventsOf(itsUser, () => import('./role'), { [E.USER_ROLE_UPDATED]: (role) => role.handleUserRoleUpdatedEvent }),
  ...eventsOf(itsTeam, () => import('./role'), {
    [E.MEMBERROLE_UPDATED]: (role) => role.handleTeamMemberRoleUpdatedEvent,
  }),
  ...eventsOf(about.groups, () => import('./group'), {
    [E.GROUP_RECEIVED]: (group) => group.handleGroupReceivedEvent,
    [E.GROUP_MEMBER_ADD]: (group) => group.handleGroupMemberAddEvent,
    [E.GROUP_MEMBER_DELETE]: (group) => group.handleGroupMemberDeleteEvent,
    [E.GROUP_ASSOCIATED_TO_TEAM]: (group) => group.handleGroupTeamAssociatedEvent,
    [E.GROUP_DISSOCIATED_TO_TEAM]: (group) => group.handleGroupTeamDissociateEvent,
  }),
  ...eventsOf(about.preferences, () => import('./preference'), {
    [E.PREFERENCE_CHANGED]: (preference) => preference.handlePreferenceChangedEvent,
    [E.PREFERENCES_CHANGED]: (preference) => preference.handlePreferencesChangedEvent,
    [E.PREFERENCES_DELETED]: (preference) => preference.handlePreferencesDeletedEvent,
  }),
  ...eventsOf(about.config, () => import('./system'), {
    [E.CONFIG_CHANGED]: (system) => system.handleConfigChangedEvent,
    [E.OPEN_DIALOG]: (system) => system.handleOpenDialogEvent,
  }),
]);
