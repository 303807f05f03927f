/*
 * Serves two requests that change what a person has read: one opens up to two channels, the other
 * sets a channel back to unread from a given post. Both first compare the person in the path with
 * the caller through `demandSelf`, then change the read state in the store, and last tell the
 * person's devices through the hub, addressed by `user_id`.
 */
import type { Chat } from '@server/chat';
import { forbidden } from '@server/http/answer';
import type { Call } from '@server/http/call';
import { routes } from '@server/http/router';
import { pushRead } from '@server/live/push';
import { demandSelf } from '@server/role/roles';
import { WebsocketEvents } from '@/constants/websocket_events';
import { readablePost } from './channel_access';
import { isUnread, markUnreadFrom, viewChannel } from './read_state';

/** Routes that mark channels as read or unread. */
export const viewingRoutes = routes({
  'POST /channels/members/:user/view': (call) => {
    demandSelf(call.chat, call.user.id, call.part('user'));
    const ids = [call.body.text('channel_id'), call.body.text('prev_channel_id')].filter(Boolean);
    // Has to run before `view`: once the channels are marked as read, `isUnread` can no longer
    // tell which of them had something new, and `pushRead` would be skipped.
    for (const id of ids)
      if (isUnread(call.store, id, call.part('user'))) pushRead(call.chat, call.session, { channelId: id });
    return { status: 'OK', last_viewed_at_times: view(call.chat, call.part('user'), ids) };
  },
  'POST /users/:user/posts/:post/set_unread': (call) => {
    demandSelf(call.chat, call.user.id, call.part('user'));
    return setUnread(call);
  },
});

/** Marks channels as read, and tells the person's devices. */
function view({ store, hub }: Chat, userId: string, channelIds: string[]) {
  const times: Record<string, number> = {};
  for (const id of channelIds) {
    const time = viewChannel(store, id, userId);
    // A channel without a time is missing from both the response and the event.
    if (time) times[id] = time;
  }
  // An id is a key just once, so a client that names the same channel in both fields causes
  // CHANNEL_VIEWED and not the event for several.
  const [first, ...others] = Object.keys(times);
  const broadcast = { user_id: userId };
  if (others.length) hub.send(WebsocketEvents.MULTIPLE_CHANNELS_VIEWED, { channel_times: times }, broadcast);
  else if (first) hub.send(WebsocketEvents.CHANNEL_VIEWED, { channel_id: first }, broadcast);
  return times;
}

function setUnread(call: Call<'post' | 'user'>) {
  const { chat, store } = call;
  const { post, channel } = readablePost(call);
  const member = store.channelMembers.get(channel.id, call.part('user'));
  if (!member) throw forbidden();
  markUnreadFrom(store, member, { channel, post });
  // Taken after `markUnreadFrom`, which gets this same member. Read earlier, the event and the
  // response would carry the counts from before the change.
  const { msg_count, msg_count_root, mention_count, mention_count_root, last_viewed_at } = member;
  const place = { user_id: member.user_id, channel_id: channel.id, team_id: channel.team_id };
  const counts = { msg_count, msg_count_root, mention_count, mention_count_root, last_viewed_at };
  chat.hub.send(WebsocketEvents.POST_UNREAD, { ...counts, post_id: post.id }, place);
  return { ...place, ...counts };
}
