/*
 * Keeps the counters that decide whether a channel is unread. A channel holds running totals and
 * each membership holds how many of them are read, so the difference is what is unread, with
 * mentions counted apart. countPost raises the totals, markRead copies them into a membership, and
 * markUnreadFrom lowers the member's share again. The root counters leave out replies.
 */
import { preference } from '@server/preference/preferences';
import type { Store } from '@server/store';
import { Config } from '@/constants/config';
import { Post, PostTypes } from '@/constants/post';
import type { ApiChannel, ApiChannelMembership } from '@/types/channel';
import type { ApiPost } from '@/types/post';

/** Whether this person sees replies only in threads, not in channels. */
export function collapsesThreads(store: Store, userId: string) {
  const { CollapsedThreads } = store.config;
  // A missing or disabled server setting beats any personal choice, and so does ALWAYS_ON below.
  // In between, the saved preference decides, and the server's default fills in if there is none.
  if (!CollapsedThreads || CollapsedThreads === Config.DISABLED) return false;
  const standard = CollapsedThreads === Config.DEFAULT_ON ? 'on' : 'off';
  const choice =
    preference(store, userId, { category: 'display_settings', name: 'collapsed_reply_threads' }) || standard;
  return CollapsedThreads === Config.ALWAYS_ON || choice === 'on';
}

/** Counts a new post: in the channel, for the people whom it mentions, and as read for its author. */
export function countPost(
  store: Store,
  channel: ApiChannel,
  { post, mentioned }: { post: ApiPost; mentioned: ReadonlySet<string> },
) {
  // As a number, this can be added to the root counters directly: with totals of 12 and 5, a reply
  // gives 13 and 5, a root post 13 and 6.
  const root = post.root_id ? 0 : 1;
  channel.last_post_at = post.create_at;
  if (root) channel.last_root_post_at = post.create_at;
  // Ignored types have already moved the last post times, but they raise no count and so make no
  // channel unread.
  if (Post.IGNORE_POST_TYPES.includes(post.type)) return;

  channel.total_msg_count++;
  channel.total_msg_count_root = (channel.total_msg_count_root ?? 0) + root;
  for (const userId of mentioned) {
    const member = store.channelMembers.get(channel.id, userId);
    if (!member) continue;
    member.mention_count++;
    member.mention_count_root = (member.mention_count_root ?? 0) + root;
  }
  // This has to come last, because markRead copies totals that must already include the new post.
  readOwn(store, channel, { post, root });
}

function readOwn(store: Store, channel: ApiChannel, { post, root }: { post: ApiPost; root: number }) {
  const author = store.channelMembers.get(channel.id, post.user_id);
  // System messages and webhook posts carry a user id too, but they do not show that this person
  // has read the channel.
  const byPerson = !post.type.startsWith(PostTypes.SYSTEM_MESSAGE_PREFIX) && post.props?.from_webhook !== 'true';
  if (!author || !byPerson) return;
  const staysInThread = !root && collapsesThreads(store, post.user_id);
  // Here only the own post counts as read, and older unread ones stay: with the total now 11 and 7
  // read before, msg_count becomes 8 and 3 remain unread.
  if (staysInThread || store.unreadByHand.has(channel.id, post.user_id)) {
    author.msg_count++;
    author.msg_count_root = (author.msg_count_root ?? 0) + root;
  } else {
    markRead(channel, author, post.create_at);
  }
}

export function markRead(channel: ApiChannel, member: ApiChannelMembership, at: number) {
  member.last_viewed_at = at;
  member.last_update_at = at;
  member.msg_count = channel.total_msg_count;
  member.msg_count_root = channel.total_msg_count_root;
  member.mention_count = 0;
  member.mention_count_root = 0;
}

export function isUnread({ channels, channelMembers }: Store, channelId: string, userId: string) {
  const member = channelMembers.get(channelId, userId);
  const total = channels.get(channelId)?.total_msg_count ?? 0;
  // Without a membership nothing is unread. A mention is enough by itself, even if the message
  // counts are equal.
  return member !== undefined && (member.mention_count > 0 || member.msg_count < total);
}

/** Marks a channel as read. Without collapsed threads that includes the replies. */
export function viewChannel(store: Store, channelId: string, userId: string) {
  const channel = store.channels.get(channelId);
  const member = store.channelMembers.get(channelId, userId);
  if (!channel || !member) return undefined;
  const now = store.now();
  markRead(channel, member, now);
  store.unreadByHand.delete(channelId, userId);
  if (!collapsesThreads(store, userId)) {
    // Thread memberships are looked up by user and keyed by root post, so each root's channel is
    // checked to leave threads elsewhere untouched.
    for (const [rootId, thread] of store.threadMembers.ofRight(userId)) {
      if (store.posts.get(rootId)?.channel_id !== channelId) continue;
      thread.last_viewed_at = now;
      thread.update_at = now;
    }
  }
  return now;
}

/** Marks a channel as unread from this post on. */
export function markUnreadFrom(
  store: Store,
  member: ApiChannelMembership,
  { channel, post }: { channel: ApiChannel; post: ApiPost },
) {
  // The comparison includes the post itself. The filter leaves out the types that countPost does
  // not count, so the subtraction below fits the totals.
  const later = store.posts
    .inChannel(channel.id)
    .filter((one) => one.create_at >= post.create_at && !one.delete_at && !Post.IGNORE_POST_TYPES.includes(one.type));
  const roots = later.filter(({ root_id }) => !root_id);
  const mentions = (posts: ApiPost[]) => posts.filter(({ id }) => store.mentions.get(id)?.has(member.user_id)).length;

  // One millisecond before the post, so that the post itself is later than the last view.
  member.last_viewed_at = post.create_at - 1;
  member.last_update_at = store.now();
  // With a total of 20 and 3 posts from this one on, 17 count as read.
  member.msg_count = channel.total_msg_count - later.length;
  member.msg_count_root = (channel.total_msg_count_root ?? 0) - roots.length;
  member.mention_count = mentions(later);
  member.mention_count_root = mentions(roots);
  // Keeps the member's next own post from marking everything as read in readOwn; viewChannel
  // removes the mark.
  store.unreadByHand.set(channel.id, member.user_id, true);
}
