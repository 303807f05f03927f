/** Somebody without a device, who does random things that concern the others. */

import type { Random } from '@server/seed/random';
import type { PlainClient } from '@server/testing/plain_client';
import type { ApiChannel } from '@/types/channel';
import type { ApiPost, ApiPostList } from '@/types/post';
import type { ApiTeam } from '@/types/team';

/**
 * What a deed gets from `doSomething`. Requests should go through this `ask`, since it notes them
 * for the diary; `random` and `pick` share one sequence, so the order of calls matters.
 */
interface Scene {
  ask: PlainClient['ask'];
  userId: string;
  /** The ids of those with devices. */
  others: string[];
  random: Random;
  pick: <Entry>(list: readonly Entry[]) => Entry | undefined;
}

/**
 * The result is ignored. A rejection ends the deed, and its text is put at the end of the line.
 */
type Deed = (scene: Scene) => Promise<unknown>;

/**
 * Chooses among the channels that the server lists for this person; without one, nothing is done.
 */
const withChannel =
  (work: (scene: Scene, channel: ApiChannel) => Promise<unknown>): Deed =>
  async (scene) => {
    const channel = scene.pick(await scene.ask<ApiChannel[]>('GET', '/users/me/channels'));
    return channel && work(scene, channel);
  };

const withPost = (work: (scene: Scene, post: ApiPost) => Promise<unknown>): Deed =>
  withChannel(async (scene, { id }) => {
    // A small page keeps the choice to a few posts, so that several people's changes are likely to
    // meet in the same one. Posts with a type are left out.
    const { posts } = await scene.ask<ApiPostList>('GET', `/channels/${id}/posts?per_page=12`);
    const post = scene.pick(Object.values(posts).filter(({ type }) => !type));
    return post && work(scene, post);
  });

/**
 * An empty `root_id` makes a message of its own. `reply` passes the root of the chosen post, or
 * its id if it has none, so an answer to a reply joins the same thread.
 */
const write = ({ ask, random }: Scene, channel_id: string, root_id = '') =>
  ask<ApiPost>('POST', '/posts', { channel_id, root_id, message: sentence(random) });

const edit = ({ ask, random }: Scene, { id }: ApiPost) =>
  ask('PUT', `/posts/${id}/patch`, { message: sentence(random) });

const react = ({ ask, userId }: Scene, { id }: ApiPost) =>
  ask('POST', '/reactions', { user_id: userId, post_id: id, emoji_name: 'smile' });

const unreact = ({ ask }: Scene, { id }: ApiPost) => ask('DELETE', `/users/me/posts/${id}/reactions/smile`);

const acknowledge = ({ ask }: Scene, { id }: ApiPost) => ask('POST', `/users/me/posts/${id}/ack`);

const unacknowledge = ({ ask }: Scene, { id }: ApiPost) => ask('DELETE', `/users/me/posts/${id}/ack`);

/** Several changes of one post, without a pause. */
async function fidget(scene: Scene, post: ApiPost) {
  // Each change is tried with a chance of 0.6 and awaited, so they reach the server in this order.
  // If the checks draw 0.1, 0.3, 0.9, 0.2, 0.7 and 0.5, the post is edited, liked, unliked and
  // liked again, and ends with the reaction.
  for (const change of [edit, react, acknowledge, unreact, unacknowledge, react]) {
    if (scene.random() < 0.6) await change(scene, post);
  }
}

/** Somebody comes into a channel or a team, leaves it, or does one right after the other. */
async function moveAbout({ ask, others, pick }: Scene, path: string) {
  // Chosen once, so that both moves of a pair concern the same person.
  const user_id = pick(others);
  // Of the five equal chances two are for coming in, one for leaving and one for each pair. `path`
  // may name a channel or a team, as both have `/members` beneath them.
  for (const move of pick([['in'], ['in'], ['out'], ['in', 'out'], ['out', 'in']]) ?? []) {
    await (move === 'in' ? ask('POST', `${path}/members`, { user_id }) : ask('DELETE', `${path}/members/${user_id}`));
  }
}

/**
 * `HABITS` takes the keys in this order, so moving or adding one changes what a seed leads to.
 */
const DEEDS: Record<string, Deed> = {
  post: withChannel((scene, { id }) => write(scene, id)),
  reply: withPost((scene, { channel_id, id, root_id }) => write(scene, channel_id, root_id || id)),
  edit: withPost(edit),
  delete: withPost(({ ask }, { id }) => ask('DELETE', `/posts/${id}`)),
  pin: withPost(({ ask }, { id }) => ask('POST', `/posts/${id}/pin`)),
  fidget: withPost(fidget),
  postAndFidget: withChannel(async (scene, { id }) => fidget(scene, await write(scene, id))),
  moveAbout: withChannel((scene, { id }) => moveAbout(scene, `/channels/${id}`)),
  async moveAboutTeams(scene) {
    const { id } = await scene.ask<ApiTeam>('GET', '/teams/name/lighthouse');
    // This person joins the team before moving one of the others in or out.
    await scene.ask('POST', `/teams/${id}/members`, { user_id: scene.userId });
    return moveAbout(scene, `/teams/${id}`);
  },
  async converse(scene) {
    const { ask, others, pick, userId } = scene;
    // A group needs a third member. The name is drawn and looked up even when the next draw, below
    // 0.3, leads to a direct channel that has no use for it.
    const { id: third } = await ask<{ id: string }>('GET', `/users/username/${pick(['dan', 'eve', 'fay', 'hal'])}`);
    const { id } = await (scene.random() < 0.3
      ? ask<ApiChannel>('POST', '/channels/direct', [userId, pick(others)])
      : ask<ApiChannel>('POST', '/channels/group', [userId, pick(others), third]));
    return write(scene, id);
  },
  changeName: ({ ask, random }) => ask('PUT', '/users/me/patch', { last_name: `Berg ${Math.floor(random() * 1e3)}` }),
  rename: withChannel(({ ask, random }, { id }) =>
    ask('PUT', `/channels/${id}/patch`, { display_name: sentence(random), header: sentence(random) }),
  ),
  archive: withChannel(({ ask }, { id }) => ask('DELETE', `/channels/${id}`)),
  async restore({ ask, pick }) {
    const channels = await ask<ApiChannel[]>('GET', '/users/me/channels?include_deleted=true');
    // A channel that isn't archived has 0 here, so the filter leaves only archived ones.
    const channel = pick(channels.filter(({ delete_at }) => delete_at));
    return channel && ask('POST', `/channels/${channel.id}/restore`);
  },
  found: withChannel(async (scene, { team_id }) => {
    const { ask, others, pick, random } = scene;
    const name = `new-${Math.floor(random() * 1e9)}`;
    const { id } = await ask<ApiChannel>('POST', '/channels', { team_id, name, display_name: name, type: 'O' });
    // Added before the message is written, so that it comes to somebody who is already a member.
    await ask('POST', `/channels/${id}/members`, { user_id: pick(others) });
    return write(scene, id);
  }),
};

/** What `doSomething` chooses from: mostly messages. */
const HABITS = [
  ...Object.keys(DEEDS),
  'fidget',
  'fidget',
  'moveAbout',
  ...Array<string>(5).fill('post'),
  ...Array<string>(4).fill('reply'),
];

const sentence = (random: Random) => `${random() < 0.2 ? '@bob ' : ''}Words ${Math.floor(random() * 1e6)}`;

/** Does something. What the server refuses is no trouble. Gives what was asked of it. */
export async function doSomething(me: PlainClient, others: string[], random: Random): Promise<string> {
  const pick: Scene['pick'] = (list) => list[Math.floor(random() * list.length)];
  const asked: string[] = [];
  const ask: Scene['ask'] = (method, path, body) => {
    // Only requests that may change something are noted. Without a body `JSON.stringify` gives
    // undefined, which becomes an empty text.
    if (method !== 'GET') asked.push(`${method} ${path} ${JSON.stringify(body) ?? ''}`);
    return me.ask(method, path, body);
  };
  const name = pick(HABITS) ?? '';
  try {
    await DEEDS[name]?.({ ask, userId: me.id, others, random, pick });
  } catch (error) {
    // What was asked before the failure stays in the list, so the line shows how far the deed
    // came.
    asked.push(String(error));
  }
  return [name, ...asked].join(' ');
}
