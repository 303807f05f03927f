/*
 * Creates, edits, pins and deletes posts, and tells clients of each change. A request for a new
 * post is checked in createPost and then handed to addPost, which makes no such checks itself and
 * is also called directly for automatic replies. newPost only builds the object; addPost stores,
 * counts and announces it. Edits, pins and deletions change the stored object in place, so what is
 * needed of the old state must be taken first.
 */
import { findChannel, isConversation, readablePost } from '@server/channel/channel_access';
import { countPost } from '@server/channel/read_state';
import type { Chat } from '@server/chat';
import { created, invalid, Refusal } from '@server/http/answer';
import type { Call } from '@server/http/call';
import type { Fields } from '@server/http/fields';
import { routes } from '@server/http/router';
import { pushPost } from '@server/live/push';
import { demand, may } from '@server/role/roles';
import { smallLetters } from '@server/small_letters';
import type { Store } from '@server/store';
import { announceThread, threadGrew } from '@server/thread/threads';
import { findUserByName } from '@server/user/people';
import { Permissions } from '@/constants/permissions';
import { PostTypes } from '@/constants/post';
import { ServerErrors } from '@/constants/server_errors';
import { WebsocketEvents } from '@/constants/websocket_events';
import type { ApiChannel } from '@/types/channel';
import type { ApiPost, ApiPostMetadata, ApiPostPriority } from '@/types/post';
import { embedsAndImagesOf } from './embeds';
import { mentionedIn } from './mentions';
import { showPost } from './post_view';

/**
 * What a caller can decide about a new post. Id and times are missing here because newPost sets
 * them.
 */
export interface PostDraft extends Pick<ApiPost, 'channel_id' | 'message' | 'user_id'> {
  root_id?: string;
  type?: string;
  props?: Record<string, unknown>;
  file_ids?: string[];
  /**
   * An id chosen by the client, by which createPost recognises a post that is sent twice.
   */
  pending_post_id?: string;
  /**
   * Wins over the embeds and images worked out from the message.
   */
  metadata?: ApiPostMetadata;
}

export const postRoutes = routes({
  'POST /posts': (call) => created(createPost(call)),
  'GET /posts/:post': (call) => showPost(call.store, readablePost(call).post, call.user.id),
  'PUT /posts/:post/patch': (call) => editPost(call),
  'DELETE /posts/:post': (call) => {
    const { post, channel } = readablePost(call);
    // Deleting one's own post and deleting somebody else's need different permissions.
    const own = post.user_id === call.user.id;
    demand(call.chat, call.user.id, {
      permission: own ? Permissions.DELETE_POST : Permissions.DELETE_OTHERS_POSTS,
      channel,
    });
    deletePost(call.chat, post);
  },
  'POST /posts/:post/pin': (call) => pin(call, { is_pinned: true }),
  'POST /posts/:post/unpin': (call) => pin(call, { is_pinned: false }),
});

/** Adds a post. All messages come this way: those of people, of integrations and of the server itself. */
export function addPost(chat: Chat, draft: PostDraft): ApiPost {
  const { store } = chat;
  const channel = findChannel(chat, draft.channel_id);
  const post = newPost(store, channel, draft);
  const mentioned = mentionedIn(chat, channel, post);
  store.mentions.set(post.id, mentioned);
  // The post must be stored before it is announced: showPost counts the replies in the store, and
  // this one would be missing from the count.
  store.posts.add(post);
  // Ties the files to the post, which also lets the file search find them. For an unknown id the
  // assignment goes to a throwaway object.
  for (const id of post.file_ids ?? []) Object.assign(store.files.get(id)?.info ?? {}, { post_id: post.id });
  countPost(store, channel, { post, mentioned });

  announcePosted(chat, channel, { post, mentioned });
  // Only a reply has a root, so a post that begins a thread skips this step.
  const root = store.posts.get(post.root_id);
  if (root) threadGrew(chat, root, { reply: post, mentioned });
  pushPost(chat, channel, { post, mentioned });
  return post;
}

/**
 * Stores and sends nothing, so that sendEphemeral can use it for messages that are never kept.
 */
export function newPost(store: Store, channel: ApiChannel, draft: PostDraft): ApiPost {
  const { props = {}, metadata = {}, ...rest } = draft;
  const now = store.now();
  // The defaults come before the draft's values, which replace them. A hashtag needs a letter and
  // at least one more character, and must not follow other text: "#low-tide" counts, "#1" and
  // "a#low" don't.
  return {
    id: store.newId(),
    create_at: now,
    update_at: now,
    edit_at: 0,
    delete_at: 0,
    is_pinned: false,
    root_id: '',
    original_id: '',
    type: '',
    hashtags: (draft.message.match(/(?<!\S)#\p{L}[\p{L}\p{N}_-]+/gu) ?? []).join(' '),
    pending_post_id: '',
    file_ids: [],
    ...rest,
    props: { ...props, ...channelMentions(store, channel, draft.message) },
    metadata: { ...embedsAndImagesOf(store, draft.message, props), ...metadata },
  };
}

/** Lets clients show the names of channels that they don't know. */
function channelMentions(store: Store, { team_id }: ApiChannel, message: string) {
  const names = new Set(Array.from(smallLetters(message).matchAll(/(?<![\w~])~([a-z0-9_-]+)/g), ([, name]) => name));
  if (!names.size) return {};
  const team_name = store.teams.get(team_id)?.name;
  // Only channels of type 'O' in the same team are listed, so the display names of other kinds
  // aren't given out.
  const mentioned = [...store.channels.values()].filter(
    (channel) => channel.type === 'O' && channel.team_id === team_id && names.has(channel.name),
  );
  const entries = mentioned.map(({ id, name, display_name }) => [name, { id, name, display_name, team_name }]);
  return entries.length ? { channel_mentions: Object.fromEntries(entries) } : {};
}

function announcePosted(
  { store, hub }: Chat,
  channel: ApiChannel,
  { post, mentioned }: { post: ApiPost; mentioned: ReadonlySet<string> },
) {
  // The post travels as a JSON string inside the event. It is built without a viewer, as everybody
  // in the channel gets the same one. The key for mentions is left out when nobody is mentioned.
  const data = {
    post: JSON.stringify(showPost(store, post)),
    channel_display_name: channel.display_name,
    channel_name: channel.name,
    channel_type: channel.type,
    sender_name: `@${store.users.get(post.user_id)?.username ?? ''}`,
    team_id: channel.team_id,
    set_online: true,
    ...(mentioned.size > 0 && { mentions: JSON.stringify([...mentioned]) }),
  };
  hub.send(WebsocketEvents.POSTED, data, { channel_id: channel.id });
}

/** Sends a message to one person only. It isn't stored. */
export function sendEphemeral(chat: Chat, userId: string, draft: PostDraft) {
  const { store, hub } = chat;
  // The type stands before the draft, so a draft with a type of its own keeps it.
  const post = newPost(store, findChannel(chat, draft.channel_id), { type: PostTypes.EPHEMERAL, ...draft });
  hub.send(WebsocketEvents.EPHEMERAL_MESSAGE, { post: JSON.stringify(showPost(store, post)) }, { user_id: userId });
}

function createPost(call: Call) {
  const { chat, store, user, body } = call;
  const known = store.posts.get(store.pendingPosts.get(body.text('pending_post_id')) ?? '');
  // A client that repeats a request with the same pending id gets the stored post back, not a
  // second one. An id that belongs to another user's post doesn't count.
  if (known?.user_id === user.id) return showPost(store, known, user.id);

  const channel = findChannel(chat, body.text('channel_id'));
  demand(chat, user.id, { permission: Permissions.CREATE_POST, channel });
  const draft = readDraft(call);
  // Throws before anything is stored or announced.
  checkDraft(chat, channel, draft);
  const post = addPost(chat, draft);
  // Noted only once the post exists, so a refused attempt can be repeated with the same id.
  if (draft.pending_post_id) store.pendingPosts.set(draft.pending_post_id, post.id);
  offerToAdd(chat, channel, post);
  // Called here and not in addPost, because the answer is itself added by addPost: two absent
  // people would otherwise answer each other without end.
  answerForAbsent(chat, channel, post);
  return showPost(store, post, user.id);
}

function readDraft({ user, body }: Call): PostDraft {
  const priority = readPriority(body.fields('metadata').fields('priority'));
  // The author is the signed-in user, whatever the body says. Of the metadata only the priority is
  // taken over, and only for a post that begins a thread.
  return {
    user_id: user.id,
    channel_id: body.text('channel_id'),
    root_id: body.text('root_id'),
    message: body.text('message'),
    props: body.record('props'),
    file_ids: body.texts('file_ids'),
    pending_post_id: body.text('pending_post_id'),
    metadata: priority && !body.text('root_id') ? { priority } : {},
  };
}

function readPriority(body: Fields): ApiPostPriority | undefined {
  const priority = body.text('priority');
  const requested_ack = body.flag('requested_ack');
  const persistent_notifications = body.flag('persistent_notifications');
  if (priority !== 'urgent' && priority !== 'important') {
    // Any other priority counts as none. The settings are then kept only if an acknowledgement is
    // asked for; persistent notifications alone aren't enough.
    return requested_ack ? { priority: '', requested_ack, persistent_notifications } : undefined;
  }
  return { priority, requested_ack, persistent_notifications };
}

/**
 * Refuses a draft by throwing. The first rule that is broken decides which error the client sees.
 */
function checkDraft(chat: Chat, channel: ApiChannel, { user_id, root_id, message, file_ids = [] }: PostDraft) {
  const { store } = chat;
  if (channel.delete_at) {
    throw new Refusal(400, 'api.post.create_post.can_not_post_to_deleted.error', 'Can not post to deleted channel.');
  }
  const readOnly = channel.name === 'town-square' && store.config.ExperimentalTownSquareIsReadOnly === 'true';
  if (readOnly && !may(chat, user_id, { permission: Permissions.MANAGE_SYSTEM })) {
    throw new Refusal(403, ServerErrors.TOWN_SQUARE_READ_ONLY_ERROR, 'This channel is read-only.');
  }
  const root = root_id ? store.posts.get(root_id) : undefined;
  // A root must exist, be undeleted, lie in the same channel and not be a reply itself, which
  // keeps threads one level deep.
  if (root_id && (!root || root.delete_at || root.root_id || root.channel_id !== channel.id)) {
    throw new Refusal(400, ServerErrors.DELETED_ROOT_POST_ERROR, 'Invalid RootId parameter.');
  }
  // Spreading counts code points, so an emoji that takes two units in length counts as one
  // character.
  if ([...message].length > Number(store.config.MaxPostSize)) {
    throw new Refusal(400, 'model.post.is_valid.message_length.app_error', 'Post Message property is too long.');
  }
  // An unknown file has no owner to compare, so it is refused just like somebody else's.
  if (file_ids.some((id) => store.files.get(id)?.info.user_id !== user_id)) throw invalid('file_ids');
  // A blank message is allowed if files come with it.
  if (!message.trim() && !file_ids.length) throw invalid('message');
}

/** Offers the author to add people whom the post names, but who aren't in the channel. */
function offerToAdd(chat: Chat, channel: ApiChannel, post: ApiPost) {
  const { store } = chat;
  if (isConversation(channel)) return;
  const named = Array.from(post.message.matchAll(/(?<![\w@])@([a-z0-9._-]*[a-z0-9])/gi), ([, name = '']) =>
    findUserByName(store, name),
  );
  // Names that belong to nobody drop out, as do those of members.
  const missing = named.flatMap((user) => (user && !store.channelMembers.has(channel.id, user.id) ? user : []));
  if (!missing.length) return;
  const add_channel_member = {
    post_id: post.id,
    not_in_channel_user_ids: missing.map(({ id }) => id),
    not_in_channel_usernames: missing.map(({ username }) => username),
    not_in_groups_usernames: [],
  };
  const message = `${missing.map(({ username }) => `@${username}`).join(', ')} did not get notified by this mention because they are not in the channel.`;
  const { channel_id, root_id, user_id } = post;
  // Only the author gets this, in the same thread as the post.
  sendEphemeral(chat, user_id, { channel_id, root_id, user_id, message, props: { add_channel_member } });
}

function answerForAbsent(chat: Chat, channel: ApiChannel, { user_id }: ApiPost) {
  if (channel.type !== 'D') return;
  // A direct channel's name holds both user ids, so taking out the author's leaves the other
  // person's.
  const [otherId = ''] = channel.name.split('__').filter((id) => id !== user_id);
  const { auto_responder_active, auto_responder_message: message } = chat.store.users.get(otherId)?.notify_props ?? {};
  if (auto_responder_active !== 'true' || !message) return;
  // This type is the one system type that mentionedIn lets through, so the answer can still alert
  // the person who wrote.
  addPost(chat, { user_id: otherId, channel_id: channel.id, message, type: PostTypes.SYSTEM_AUTO_RESPONDER });
}

function editPost(call: Call<'post'>) {
  const { chat, store, user, body } = call;
  const { post, channel } = readablePost(call);
  const own = post.user_id === user.id;
  demand(chat, user.id, { permission: own ? Permissions.EDIT_POST : Permissions.EDIT_OTHERS_POSTS, channel });
  checkEditTime(store, post);
  // Kept because patch changes the stored post itself, and the old text would be lost.
  const { message } = post;
  body.patch(post, ['message', 'props', 'file_ids', 'is_pinned']);
  // Only a new text marks the post as edited; changes to files, props or the pin leave edit_at
  // alone.
  if (post.message !== message) post.edit_at = store.now();
  post.props = { ...post.props, ...channelMentions(store, channel, post.message) };
  // Unlike in newPost, the fresh values win here, since the stored ones describe the text before
  // the edit.
  post.metadata = { ...post.metadata, ...embedsAndImagesOf(store, post.message, post.props) };
  announceEdited(chat, post);
  return showPost(store, post, user.id);
}

function checkEditTime({ config }: Store, { create_at }: ApiPost) {
  const limit = Number(config.PostEditTimeLimit);
  // A negative limit means no limit. With 300, a post can be edited until 300,000 milliseconds
  // after it was created.
  if (limit < 0 || Date.now() < create_at + limit * 1000) return;
  throw new Refusal(
    400,
    'api.post.update_post.permissions_time_limit.app_error',
    'The time to edit this post is over.',
  );
}

/**
 * Ends edits and pins alike. The new update_at makes the post appear in lists of changes since an
 * earlier time.
 */
export function announceEdited({ store, hub }: Chat, post: ApiPost) {
  post.update_at = store.now();
  const broadcast = { channel_id: post.channel_id };
  hub.send(WebsocketEvents.POST_EDITED, { post: JSON.stringify(showPost(store, post)) }, broadcast);
}

/** Deletes a post. If it begins a thread, its replies are deleted too. */
function deletePost(chat: Chat, post: ApiPost) {
  const { store, hub } = chat;
  // Taken first, because showPost empties a post once delete_at is set.
  const shown = showPost(store, post);
  const now = store.now();
  // The post stays in the store with a mark, so that lists of changes can report the deletion.
  Object.assign(post, { delete_at: now, update_at: now });
  for (const id of post.file_ids ?? []) Object.assign(store.files.get(id)?.info ?? {}, { delete_at: now });
  // The root is marked before its replies are deleted. Each reply then finds its root deleted and
  // stops early below, so the thread isn't announced once for every reply.
  for (const reply of store.posts.repliesTo(post.id)) if (!reply.delete_at) deletePost(chat, reply);

  const data = { post: JSON.stringify({ ...shown, delete_at: now, update_at: now }) };
  hub.send(WebsocketEvents.POST_DELETED, data, { channel_id: post.channel_id });
  const root = store.posts.get(post.root_id);
  // Goes on only if a single reply was deleted from a living thread, whose root then counts as
  // changed.
  if (!root || root.delete_at) return;
  root.update_at = now;
  announceThread(chat, root);
}

function pin(call: Call<'post'>, { is_pinned }: { is_pinned: boolean }) {
  const { post, channel } = readablePost(call);
  // Pinning needs the right to write in the channel, not the right to edit the post.
  demand(call.chat, call.user.id, { permission: Permissions.CREATE_POST, channel });
  post.is_pinned = is_pinned;
  announceEdited(call.chat, post);
}
