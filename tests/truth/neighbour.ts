/** Somebody who needs no app: does at random what concerns others. */

import type { Random } from '@server/seed/random';
import type { PlainClient } from '@server/testing/plain_client';
import type { ApiChannel } from '@/types/channel';
import type { ApiPost, ApiPostList } from '@/types/post';

interface Scene {
  ask: PlainClient['ask'];
  userId: string;
  /** The ids of those with devices. */
  others: string[];
  random: Random;
  pick: <Entry>(list: readonly Entry[]) => Entry | undefined;
}

type Deed = (scene: Scene) => Promise<unknown>;

const withChannel =
  (work: (scene: Scene, channel: ApiChannel) => Promise<unknown>): Deed =>
  async (scene) => {
    const channel = scene.pick(await scene.ask<ApiChannel[]>('GET', '/users/me/channels'));
    return channel && work(scene, channel);
  };

const withPost = (work: (scene: Scene, post: ApiPost) => Promise<unknown>): Deed =>
  withChannel(async (scene, { id }) => {
    const { posts } = await scene.ask<ApiPostList>('GET', `/channels/${id}/posts?per_page=12`);
    const post = scene.pick(Object.values(posts).filter(({ type }) => !type));
    return post && work(scene, post);
  });

const write = ({ ask, random }: Scene, channel_id: string, root_id = '') =>
  ask('POST', '/posts', { channel_id, root_id, message: sentence(random) });

const DEEDS: Record<string, Deed> = {
  post: withChannel((scene, { id }) => write(scene, id)),
  reply: withPost((scene, { channel_id, id, root_id }) => write(scene, channel_id, root_id || id)),
  edit: withPost(({ ask, random }, { id }) => ask('PUT', `/posts/${id}/patch`, { message: sentence(random) })),
  delete: withPost(({ ask }, { id }) => ask('DELETE', `/posts/${id}`)),
  pin: withPost(({ ask }, { id }) => ask('POST', `/posts/${id}/pin`)),
  react: withPost(({ ask, userId }, { id }) =>
    ask('POST', '/reactions', { user_id: userId, post_id: id, emoji_name: 'smile' }),
  ),
  unreact: withPost(({ ask }, { id }) => ask('DELETE', `/users/me/posts/${id}/reactions/smile`)),
  add: withChannel(({ ask, others, pick }, { id }) =>
    ask('POST', `/channels/${id}/members`, { user_id: pick(others) }),
  ),
  remove: withChannel(({ ask, others, pick }, { id }) => ask('DELETE', `/channels/${id}/members/${pick(others)}`)),
  rename: withChannel(({ ask, random }, { id }) =>
    ask('PUT', `/channels/${id}/patch`, { display_name: sentence(random), header: sentence(random) }),
  ),
  archive: withChannel(({ ask }, { id }) => ask('DELETE', `/channels/${id}`)),
  async restore({ ask, pick }) {
    const channels = await ask<ApiChannel[]>('GET', '/users/me/channels?include_deleted=true');
    const channel = pick(channels.filter(({ delete_at }) => delete_at));
    return channel && ask('POST', `/channels/${channel.id}/restore`);
  },
  found: withChannel(async (scene, { team_id }) => {
    const { ask, others, pick, random } = scene;
    const name = `new-${Math.floor(random() * 1e9)}`;
    const { id } = await ask<ApiChannel>('POST', '/channels', { team_id, name, display_name: name, type: 'O' });
    await ask('POST', `/channels/${id}/members`, { user_id: pick(others) });
    return write(scene, id);
  }),
};

/** Mostly messages. */
const HABITS = [...Object.keys(DEEDS), ...Array<string>(5).fill('post'), ...Array<string>(4).fill('reply')];

const sentence = (random: Random) => `${random() < 0.2 ? '@bob ' : ''}Words ${Math.floor(random() * 1e6)}`;

/** What the server refuses is no trouble. Tells what was asked of it. */
export async function doSomething(me: PlainClient, others: string[], random: Random): Promise<string> {
  const pick: Scene['pick'] = (list) => list[Math.floor(random() * list.length)];
  const asked: string[] = [];
  const ask: Scene['ask'] = (method, path, body) => {
    if (method !== 'GET') asked.push(`${method} ${path} ${JSON.stringify(body) ?? ''}`);
    return me.ask(method, path, body);
  };
  const name = pick(HABITS) ?? '';
  try {
    await DEEDS[name]?.({ ask, userId: me.id, others, random, pick });
  } catch (error) {
    asked.push(String(error));
  }
  return [name, ...asked].join(' ');
}
