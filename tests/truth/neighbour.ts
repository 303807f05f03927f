/** Somebody who needs no app: does at random what concerns others. */
import type { ApiChannel } from '@/types/channel';
import type { ApiPost, ApiPostList } from '@/types/post';
import type { PlainClient } from '../../server/plain_client';
import type { Random } from '../../server/random';

interface Scene {
  me: PlainClient;
  /** The ids of those with devices. */
  others: string[];
  random: Random;
  pick: <Entry>(list: readonly Entry[]) => Entry | undefined;
}

type Deed = (scene: Scene) => Promise<unknown>;

const POST_DEEDS = {
  reply: (me, { channel_id, id, root_id }, text) => me.post(channel_id, text, { root_id: root_id || id }),
  edit: (me, { id }, text) => me.ask('PUT', `/posts/${id}/patch`, { message: text }),
  delete: (me, { id }) => me.ask('DELETE', `/posts/${id}`),
  react: (me, { id }) => me.ask('POST', '/reactions', { user_id: me.id, post_id: id, emoji_name: 'smile' }),
  unreact: (me, { id }) => me.ask('DELETE', `/users/me/posts/${id}/reactions/smile`),
  pin: (me, { id }) => me.ask('POST', `/posts/${id}/pin`),
} satisfies Record<string, (me: PlainClient, post: ApiPost, text: string) => Promise<unknown>>;

const withChannel =
  (work: (scene: Scene, channel: ApiChannel) => Promise<unknown>): Deed =>
  async (scene) => {
    const channels = await scene.me.ask<ApiChannel[]>('GET', '/users/me/channels');
    const channel = scene.pick(channels);
    return channel && work(scene, channel);
  };

const toPost = (work: (typeof POST_DEEDS)[keyof typeof POST_DEEDS]): Deed =>
  withChannel(async ({ me, pick, random }, { id }) => {
    const { posts } = await me.ask<ApiPostList>('GET', `/channels/${id}/posts?per_page=12`);
    const post = pick(Object.values(posts).filter(({ type }) => !type));
    return post && work(me, post, sentence(random));
  });

const DEEDS: Record<string, Deed> = {
  post: withChannel(({ me, random }, { id }) => me.post(id, sentence(random))),
  ...Object.fromEntries(Object.entries(POST_DEEDS).map(([name, work]) => [name, toPost(work)])),
  add: withChannel(({ me, others, pick }, { id }) =>
    me.ask('POST', `/channels/${id}/members`, { user_id: pick(others) }),
  ),
  remove: withChannel(({ me, others, pick }, { id }) => me.ask('DELETE', `/channels/${id}/members/${pick(others)}`)),
  rename: withChannel(({ me, random }, { id }) =>
    me.ask('PUT', `/channels/${id}/patch`, { display_name: sentence(random), header: sentence(random) }),
  ),
  archive: withChannel(({ me }, { id }) => me.ask('DELETE', `/channels/${id}`)),
  restore: async ({ me, pick }) => {
    const channels = await me.ask<ApiChannel[]>('GET', '/users/me/channels?include_deleted=true');
    const channel = pick(channels.filter(({ delete_at }) => delete_at));
    return channel && me.ask('POST', `/channels/${channel.id}/restore`);
  },
  found: withChannel(async ({ me, others, pick, random }, { team_id }) => {
    const name = `new-${Math.floor(random() * 1e9)}`;
    const about = { team_id, name, display_name: name, type: 'O' };
    const { id } = await me.ask<ApiChannel>('POST', '/channels', about);
    await me.ask('POST', `/channels/${id}/members`, { user_id: pick(others) });
    return me.post(id, sentence(random));
  }),
};

/** Mostly messages, and more of them than the rest together. */
const HABITS = [...Object.keys(DEEDS), ...Array(5).fill('post'), ...Array(4).fill('reply')];

const sentence = (random: Random) => `${random() < 0.2 ? '@bob ' : ''}Words ${Math.floor(random() * 1e6)}`;

/** What the server refuses is no trouble. Gives the name of the deed. */
export async function doSomething(me: PlainClient, others: string[], random: Random): Promise<string> {
  const pick: Scene['pick'] = (list) => list[Math.floor(random() * list.length)];
  const name = pick(HABITS) ?? 'post';
  const trace: string[] = [];
  const ask: PlainClient['ask'] = (method, path, body) => {
    if (method !== 'GET') trace.push(`${method} ${path} ${JSON.stringify(body) ?? ''}`);
    return me.ask(method, path, body);
  };
  try {
    const spy = Object.assign(Object.create(me), {
      id: me.id,
      ask,
      post: (channel_id: string, message: string, more: object) =>
        ask('POST', '/posts', { channel_id, message, ...more }),
    });
    await DEEDS[name]?.({ me: spy, others, random, pick });
    return `${name} ${trace.join(' ')}`;
  } catch (error) {
    return `${name} ${trace.join(' ')}: ${String(error).slice(0, 150)}`;
  }
}
