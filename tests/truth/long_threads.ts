/** Threads of several pages, and a list of threads of several pages, in which much happens at once. */

import type { Random } from '@server/seed/random';
import type { PlainClient } from '@server/testing/plain_client';
import type { ApiPost, ApiPostList } from '@/types/post';
import type { ApiTeam } from '@/types/team';
import type { ApiThread, ApiThreads } from '@/types/thread';

interface Scene {
  /** An administrator. */
  ann: PlainClient;
  /** The holder of a device, at a computer. */
  me: PlainClient;
  /** The id of a long thread. */
  thread: string;
  random: Random;
}

const LEAST = 61;
const MOST = 200;
/** The most replies that come at once. */
const BURST = 80;
/** With the others, more than a page of the list. */
const SHORT_THREADS = 70;

/** Begins threads that everybody follows, in a channel that nobody can leave. Gives the ids of the long ones. */
export async function beginThreads(ann: PlainClient, random: Random): Promise<string[]> {
  const { id: channelId } = await ann.channel('town-square');
  const begin = async (replies: number) => {
    const { id } = await ann.post(channelId, '@all A story');
    await goOn(ann, id, replies);
    return id;
  };
  for (let at = 0; at < SHORT_THREADS; at++) await begin(1);
  return Promise.all(Array.from({ length: 3 }, () => begin(LEAST + Math.floor(random() * (MOST - LEAST + 1)))));
}

/** Does something of which a device that misses it can't know from the newest page. Gives what it was. */
export async function stirThreads({ ann, me, thread, random }: Scene): Promise<string> {
  const kind = random();
  const work =
    kind < 0.4
      ? goOn(ann, thread, Math.ceil(random() * BURST))
      : kind < 0.7
        ? changeReplies(ann, thread, random)
        : answerMany({ me, thread, random });
  return work.catch(String);
}

async function goOn(author: PlainClient, root_id: string, count: number) {
  const { channel_id } = await author.ask<{ channel_id: string }>('GET', `/posts/${root_id}`);
  for (let at = 0; at < count; at++) await author.post(channel_id, `And then ${at}`, { root_id });
  return `${count} replies to ${root_id}`;
}

async function changeReplies(ann: PlainClient, rootId: string, random: Random) {
  const { posts } = await ann.ask<ApiPostList>('GET', `/posts/${rootId}/thread`);
  const ids = Object.keys(posts).filter((id) => id !== rootId);
  const [edited, deleted, pinned, liked] = Array.from({ length: 4 }, () => ids[Math.floor(random() * ids.length)]);
  await ann.ask('PUT', `/posts/${edited}/patch`, { message: 'Otherwise' });
  await ann.ask('POST', `/posts/${pinned}/pin`);
  await ann.ask('POST', '/reactions', { user_id: ann.id, post_id: liked, emoji_name: 'smile' });
  await ann.ask('DELETE', `/posts/${deleted}`);
  await goOn(ann, rootId, 1); // else the number of replies may only come when the thread is opened
  return `edited ${edited}, pinned ${pinned}, liked ${liked}, deleted ${deleted} in ${rootId}`;
}

/**
 * Whoever answers has read the thread: so it is no longer among the unread ones, which devices fetch whole. Channels that
 * one can leave come last and without exception, since whoever comes back to one hears only of its threads on the list's
 * first page.
 */
export async function answerMany({ me, thread, random }: Omit<Scene, 'ann'>) {
  const { id } = await me.ask<ApiTeam>('GET', '/teams/name/harbour');
  const { threads } = await me.ask<ApiThreads>('GET', `/users/me/teams/${id}/threads?per_page=1000`);
  const { channel_id } = await me.ask<ApiPost>('GET', `/posts/${thread}`);
  const isHere = ({ post }: ApiThread) => post?.channel_id === channel_id;
  const answered = (threads ?? [])
    .filter((one) => !isHere(one) || random() < 0.9)
    .sort((a, b) => Number(isHere(b)) - Number(isHere(a)));
  for (const { id } of answered) await goOn(me, id, 1).catch(() => {}); // its channel may be archived
  return `answered ${answered.length} threads`;
}
