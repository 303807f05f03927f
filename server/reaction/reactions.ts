import { findChannel, readablePost } from '@server/channel/channel_access';
import type { Chat } from '@server/chat';
import { created, forbidden, invalid, Refusal } from '@server/http/answer';
import type { Call } from '@server/http/call';
import { routes } from '@server/http/router';
import { demand, demandSelf } from '@server/role/roles';
import { Permissions } from '@/constants/permissions';
import { WebsocketEvents } from '@/constants/websocket_events';
import type { ApiPost, ApiPostAcknowledgement } from '@/types/post';
import type { ApiReaction } from '@/types/reaction';

/** How many different emoji one post can have. */
const MOST = 50;
/** How long an acknowledgement can be taken back, in milliseconds. */
const REGRET = 5 * 60_000;

export const reactionRoutes = routes({
  'POST /reactions': (call) => {
    const { chat, store, user, body } = call;
    demandSelf(chat, user.id, body.text('user_id'));
    const post = store.posts.get(body.text('post_id'));
    const emoji = body.text('emoji_name');
    if (!post || post.delete_at) throw invalid('post_id');
    if (!/^[\w+-]+$/.test(emoji)) throw invalid('emoji_name');
    demand(chat, user.id, { permission: Permissions.ADD_REACTION, channel: findChannel(chat, post.channel_id) });
    return created(react(chat, post, { userId: user.id, emoji }));
  },
  'GET /posts/:post/reactions': (call) => call.store.reactions.get(readablePost(call).post.id) ?? [],
  'DELETE /users/:user/posts/:post/reactions/:emoji': (call) => {
    demandSelf(call.chat, call.user.id, call.part('user'));
    const { post, channel } = readablePost(call);
    demand(call.chat, call.user.id, { permission: Permissions.REMOVE_REACTION, channel });
    unreact(call.chat, post, { userId: call.part('user'), emoji: call.part('emoji') });
  },

  'POST /users/:user/posts/:post/ack': (call) => {
    demandSelf(call.chat, call.user.id, call.part('user'));
    return acknowledge(call);
  },
  'DELETE /users/:user/posts/:post/ack': (call) => {
    demandSelf(call.chat, call.user.id, call.part('user'));
    takeBack(call);
  },
});

export function react(
  { store, hub }: Chat,
  post: ApiPost,
  { userId, emoji }: { userId: string; emoji: string },
): ApiReaction {
  const reactions = store.reactions.get(post.id) ?? [];
  const known = reactions.find(({ user_id, emoji_name }) => user_id === userId && emoji_name === emoji);
  if (known) return known;
  const names = new Set(reactions.map(({ emoji_name }) => emoji_name)).add(emoji);
  if (names.size > MOST) {
    throw new Refusal(400, 'app.reaction.save.save.too_many_reactions', 'This post has too many reactions.');
  }
  const reaction = { user_id: userId, post_id: post.id, emoji_name: emoji, create_at: store.now() };
  store.reactions.set(post.id, [...reactions, reaction]);
  post.update_at = store.now();
  const data = { reaction: JSON.stringify(reaction) };
  hub.send(WebsocketEvents.REACTION_ADDED, data, { channel_id: post.channel_id });
  return reaction;
}

function unreact({ store, hub }: Chat, post: ApiPost, { userId, emoji }: { userId: string; emoji: string }) {
  const reactions = store.reactions.get(post.id) ?? [];
  const reaction = reactions.find(({ user_id, emoji_name }) => user_id === userId && emoji_name === emoji);
  if (!reaction) return;
  store.reactions.set(
    post.id,
    reactions.filter((other) => other !== reaction),
  );
  post.update_at = store.now();
  const data = { reaction: JSON.stringify(reaction) };
  hub.send(WebsocketEvents.REACTION_REMOVED, data, { channel_id: post.channel_id });
}

function acknowledge(call: Call<'post' | 'user'>): ApiPostAcknowledgement {
  const { post } = readablePost(call);
  const known = acknowledgementsOf(post).find(({ user_id }) => user_id === call.part('user'));
  if (known) return known;
  const entry = { user_id: call.part('user'), post_id: post.id, acknowledged_at: call.store.now() };
  setAcknowledgements(call, post, [...acknowledgementsOf(post), entry]);
  announce(call, WebsocketEvents.POST_ACKNOWLEDGEMENT_ADDED, { post, acknowledgement: entry });
  return entry;
}

function takeBack(call: Call<'post' | 'user'>) {
  const { post } = readablePost(call);
  const entry = acknowledgementsOf(post).find(({ user_id }) => user_id === call.part('user'));
  if (!entry) return;
  if (Date.now() - entry.acknowledged_at > REGRET) throw forbidden();
  setAcknowledgements(
    call,
    post,
    acknowledgementsOf(post).filter((other) => other !== entry),
  );
  announce(call, WebsocketEvents.POST_ACKNOWLEDGEMENT_REMOVED, {
    post,
    acknowledgement: { ...entry, acknowledged_at: 0 },
  });
}

const acknowledgementsOf = (post: ApiPost) => post.metadata?.acknowledgements ?? [];

function setAcknowledgements({ store }: Call, post: ApiPost, acknowledgements: ApiPostAcknowledgement[]) {
  post.metadata = { ...post.metadata, acknowledgements };
  post.update_at = store.now();
}

const announce = (
  { chat }: Call,
  event: string,
  { post, acknowledgement }: { post: ApiPost; acknowledgement: ApiPostAcknowledgement },
) => chat.hub.send(event, { acknowledgement: JSON.stringify(acknowledgement) }, { channel_id: post.channel_id });
