import type { Chat } from '@server/chat';
import { forbidden, notFound } from '@server/http/answer';
import type { Call } from '@server/http/call';
import { may } from '@server/role/roles';
import { Permissions } from '@/constants/permissions';
import type { ApiChannel } from '@/types/channel';

export function findChannel({ store }: Chat, id: string) {
  const channel = store.channels.get(id);
  if (!channel) throw notFound('channel');
  return channel;
}

/** Members may read a channel. Everybody in the team may read its public channels. */
export const canRead = (chat: Chat, userId: string, channel: ApiChannel) =>
  may(chat, userId, { permission: Permissions.READ_CHANNEL, channel }) ||
  (channel.type === 'O' && may(chat, userId, { permission: Permissions.READ_PUBLIC_CHANNEL, channel }));

function demandRead(chat: Chat, userId: string, channel: ApiChannel) {
  if (!canRead(chat, userId, channel)) throw forbidden();
  return channel;
}

/** The channel in the path, for someone who may read it. */
export const readableChannel = (call: Call<'channel'>) =>
  demandRead(call.chat, call.user.id, findChannel(call.chat, call.part('channel')));

/** The post in the path, unless it is deleted, with its channel. */
export function readablePost(call: Call<'post'>) {
  const post = call.store.posts.get(call.part('post'));
  if (!post || post.delete_at) throw notFound('post');
  const channel = demandRead(call.chat, call.user.id, findChannel(call.chat, post.channel_id));
  return { post, channel };
}

export const isConversation = ({ type }: ApiChannel) => type === 'D' || type === 'G';
