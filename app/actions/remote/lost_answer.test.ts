import { getOrCreateAPIClient } from '@platform/http/api_client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openTestConnection } from '@/actions/testing/test_connection';
import { line, lost, mendLine } from '@/actions/testing/test_line';
import type { ApiChannelBookmark } from '@/types/bookmark';
import type { ApiChannel, ApiChannelMembership } from '@/types/channel';
import type { ApiPost } from '@/types/post';
import type { ApiThread } from '@/types/thread';
import type { ApiUser } from '@/types/user';
import { createChannelBookmark, deleteChannelBookmark, editChannelBookmark, fetchChannelBookmarks } from './bookmark';
import { deletePost, markPostAsUnread, togglePinPost } from './change_post';
import { convertGroupMessageToPrivateChannel, unarchiveChannel, updateChannelMemberSchemeRoles } from './channel';
import { createChannel, joinChannel, leaveChannel, removeMemberFromChannel } from './channel_membership';
import { makeDirectChannel, makeGroupChannel } from './direct_channel';
import { fetchMemberInChannel } from './load_channels';
import { fetchThread } from './load_threads';
import { fetchPostsForChannel } from './post';
import { markThreadAsUnread } from './thread_reading';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_line')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@platform/websocket/relay_socket', async () => (await import('@/actions/testing/test_platform')).sockets);
vi.mock('@/utils/log');

const { server, signIn, read, settle } = openTestConnection();

type Person = Awaited<ReturnType<typeof server.signIn>>;

let me: Person;
let cleo: Person;
let dan: ApiUser;
let boats: ApiChannel;
let group: ApiChannel;
let post: ApiPost;
let bookmark: ApiChannelBookmark;

beforeEach(async () => {
  await signIn({ loginId: 'ann' });
  await settle();
  const retryPolicyConfiguration = { retryLimit: 3, exponentialBackoffScale: 0.01 };
  await getOrCreateAPIClient(server.url, { configuration: { retryPolicyConfiguration } });
  [me, cleo] = await Promise.all([server.signIn('ann'), server.signIn('cleo')]);
  boats = await me.channel('boats');
  post = await me.post(boats.id, 'Ahoy');
  await fetchPostsForChannel(server.url, boats.id);
  await fetchMemberInChannel(server.url, boats.id, { userId: cleo.id });
  const [first] = (await fetchChannelBookmarks(server.url, boats.id)).bookmarks ?? [];
  if (!first) throw new Error('There is no bookmark');
  bookmark = first;
  await settle();
});

afterEach(async () => {
  mendLine();
  await settle();
});

/** Something that a person does, and how it stands on the device and on the server once it is done. */
interface Deed {
  prepare?: () => Promise<unknown>;
  run(): Promise<{ error?: unknown }>;
  onDevice(): Promise<unknown>;
  onServer(): Promise<unknown>;
  done: unknown;
}

const bookmarks = {
  onDevice: () => read('select display_name from ChannelBookmark order by sort_order'),
  onServer: async () =>
    (await me.ask<ApiChannelBookmark[]>('GET', `/channels/${boats.id}/bookmarks`)).map((one) => one.display_name),
};

const channels = (name: string) => ({
  onDevice: () => read(`select display_name from Channel where display_name = '${name}'`),
  onServer: async () =>
    (await me.ask<ApiChannel[]>('GET', '/users/me/channels'))
      .map(({ display_name }) => display_name)
      .filter((other) => other === name),
  done: [name],
});

/** Ann has direct messages with three people, and one group message. */
const conversations = (type: 'D' | 'G') => ({
  prepare: async () => {
    dan = await me.ask<ApiUser>('GET', '/users/username/dan');
  },
  onDevice: () => read(`select count(*) from MyChannel m join Channel c on c.id = m.id where c.type = '${type}'`),
  onServer: async () => {
    const all = await me.ask<ApiChannel[]>('GET', '/users/me/channels');
    return [String(all.filter((one) => one.type === type).length)];
  },
});

async function makeGroup() {
  const bob = await server.signIn('bob');
  group = await me.ask<ApiChannel>('POST', '/channels/group', [me.id, bob.id, cleo.id]);
}

const takeName = () =>
  cleo.ask('POST', '/channels', { team_id: boats.team_id, name: 'sails', display_name: 'Sails', type: 'P' });

const cleosPlace = () => `channel_id = '${boats.id}' and user_id = '${cleo.id}'`;
const isMember = async ({ id }: Person) => (await me.fetch('GET', `/channels/${boats.id}/members/${id}`)).ok;

const isPinned = () => read(`select is_pinned from Post where id = '${post.id}'`);

const deeds: Record<string, Deed> = {
  'adding a bookmark': {
    run: () =>
      createChannelBookmark(server.url, boats.id, { display_name: 'Map', link_url: 'https://a.example', type: 'link' }),
    ...bookmarks,
    done: ['Tides', 'Slipway plan', 'Map'],
  },
  'changing a bookmark': {
    run: () => editChannelBookmark(server.url, { ...bookmark, display_name: 'Currents' }),
    ...bookmarks,
    done: ['Currents', 'Slipway plan'],
  },
  'deleting a bookmark': {
    run: () => deleteChannelBookmark(server.url, boats.id, { bookmarkId: bookmark.id }),
    ...bookmarks,
    done: ['Slipway plan'],
  },
  'deleting a message': {
    run: () => deletePost(server.url, post),
    onDevice: () => read(`select id from Post where id = '${post.id}' and delete_at = 0`),
    onServer: async () => ((await me.fetch('GET', `/posts/${post.id}`)).ok ? [post.id] : []),
    done: [],
  },
  'pinning a message': {
    run: async () => ((await isPinned())[0] === '1' ? {} : togglePinPost(server.url, post.id)),
    onDevice: () => isPinned(),
    onServer: async () => [String(Number((await me.ask<ApiPost>('GET', `/posts/${post.id}`)).is_pinned))],
    done: ['1'],
  },
  'marking messages as unread': {
    prepare: () => me.ask('POST', '/channels/members/me/view', { channel_id: boats.id }),
    run: () => markPostAsUnread(server.url, post.id),
    onDevice: () => read(`select is_unread from MyChannel where id = '${boats.id}'`),
    onServer: async () => {
      const member = await me.ask<ApiChannelMembership>('GET', `/channels/${boats.id}/members/me`);
      return [String(Number(member.last_viewed_at < post.create_at))];
    },
    done: ['1'],
  },
  'marking replies as unread': {
    prepare: async () => {
      await cleo.post(boats.id, 'Aye', { root_id: post.id });
      await fetchThread(server.url, boats.team_id, { threadId: post.id });
      await me.fetch('PUT', `/users/me/teams/${boats.team_id}/threads/read`);
    },
    run: () => markThreadAsUnread(server.url, boats.team_id, { threadId: post.id, postId: post.id }),
    onDevice: () => read(`select unread_replies from Thread where id = '${post.id}'`),
    onServer: async () => {
      const path = `/users/me/teams/${boats.team_id}/threads/${post.id}`;
      return [String((await me.ask<ApiThread>('GET', path)).unread_replies)];
    },
    done: ['1'],
  },
  'joining a channel': {
    prepare: () => me.ask('DELETE', `/channels/${boats.id}/members/${me.id}`),
    run: () => joinChannel(server.url, boats.team_id, { channelId: boats.id }),
    ...channels('Boats'),
  },
  'leaving a channel': {
    run: () => leaveChannel(server.url, boats.id),
    onDevice: async () => (await read(`select id from MyChannel where id = '${boats.id}'`)).length > 0,
    onServer: () => isMember(me),
    done: false,
  },
  'removing a member': {
    run: () => removeMemberFromChannel(server.url, boats.id, cleo.id),
    onDevice: async () => (await read(`select id from ChannelMembership where ${cleosPlace()}`)).length > 0,
    onServer: () => isMember(cleo),
    done: false,
  },
  'changing a role': {
    run: () =>
      updateChannelMemberSchemeRoles(server.url, boats.id, {
        userId: cleo.id,
        isSchemeUser: true,
        isSchemeAdmin: true,
      }),
    onDevice: () => read(`select scheme_admin from ChannelMembership where ${cleosPlace()}`),
    onServer: async () => {
      const member = await me.ask<ApiChannelMembership>('GET', `/channels/${boats.id}/members/${cleo.id}`);
      return [String(Number(member.scheme_admin))];
    },
    done: ['1'],
  },
  'creating a channel': {
    run: () => createChannel(server.url, 'Sailmakers', { purpose: 'Cloth', header: '', type: 'O' }),
    ...channels('Sailmakers'),
  },
  'creating a channel whose name has no Latin letters': {
    run: () => createChannel(server.url, '帆', { purpose: '', header: '', type: 'P' }),
    ...channels('帆'),
  },
  'creating a channel whose name is taken': {
    prepare: takeName,
    run: () => createChannel(server.url, 'Sails 帆', { purpose: '', header: '', type: 'P' }),
    ...channels('Sails 帆'),
  },
  'beginning a direct message': {
    run: () => makeDirectChannel(server.url, dan.id, { shouldSwitchToChannel: false }),
    ...conversations('D'),
    done: ['4'],
  },
  'beginning a group message': {
    run: () => makeGroupChannel(server.url, [dan.id, cleo.id], { shouldSwitchToChannel: false }),
    ...conversations('G'),
    done: ['2'],
  },
  'unarchiving a channel': {
    prepare: () => me.ask('DELETE', `/channels/${boats.id}`),
    run: () => unarchiveChannel(server.url, boats.id),
    ...channels('Boats'),
  },
  'turning a group message into a channel': {
    prepare: makeGroup,
    run: () =>
      convertGroupMessageToPrivateChannel(server.url, group.id, { teamId: boats.team_id, displayName: 'Riggers' }),
    ...channels('Riggers'),
  },
  'turning a group message into a channel whose name is taken': {
    prepare: async () => {
      await makeGroup();
      await takeName();
    },
    run: () =>
      convertGroupMessageToPrivateChannel(server.url, group.id, { teamId: boats.team_id, displayName: 'Sails 帆' }),
    ...channels('Sails 帆'),
  },
};

for (const [name, { prepare, run, onDevice, onServer, done }] of Object.entries(deeds)) {
  test(`${name} is done although the answer was lost`, async () => {
    await prepare?.();
    await settle();
    line.onChange = async (_, send) => {
      const answer = await send();
      if (!answer.ok) return answer;
      line.onChange = undefined;
      throw lost();
    };
    expect(await run()).not.toHaveProperty('error');
    await settle();
    expect([await onDevice(), await onServer()]).toEqual([done, done]);
  });

  test(`${name} happens once although the line broke after it, and a second try succeeds`, async () => {
    await prepare?.();
    await settle();
    line.onChange = async (_, send) => {
      const answer = await send();
      if (!answer.ok) return answer;
      line.isDown = true;
      throw lost();
    };
    expect(await run()).toHaveProperty('error');
    mendLine();
    expect(await run()).not.toHaveProperty('error');
    await settle();
    expect([await onDevice(), await onServer()]).toEqual([done, done]);
  });
}

test('a channel isn’t created under a second name when the look for the first one fails', async () => {
  const create = () => createChannel(server.url, 'Sails 帆', { purpose: '', header: '', type: 'O' });
  line.onChange = async (_, send) => {
    line.onChange = undefined;
    await send();
    throw lost();
  };
  await server.control('fault', { method: 'GET', path: '/channels/name/', status: 500, times: 2 });
  expect(await create()).toHaveProperty('error');
  expect(await create()).toHaveProperty('error');
  expect((await create()).channel).toMatchObject({ name: 'sails' });
  expect(await channels('Sails 帆').onServer()).toHaveLength(1);
});
