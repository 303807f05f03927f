/*
 * Runs the actions for reactions and custom emoji against a test server and compares what the
 * local database holds with what the server was asked. Bob is the app's user, while Ann acts on
 * the server directly. Websocket events don't reach the app by themselves: a test calls `hear` to
 * wait for one. `requests` returns what was sent since its last call, so tests also call it just
 * to empty the list.
 */
import { expect, test, vi } from 'vitest';
import { addRecentReaction } from '@/actions/local/reaction';
import { openTestChannels } from '@/actions/testing/test_channels';
import { WebsocketEvents } from '@/constants/websocket_events';
import { getRecentReactions } from '@/database/queries/system';
import { fetchCustomEmojiInBatch, searchCustomEmojis } from './emoji';
import { sendEphemeralPost } from './ephemeral_post';
import { fetchPostsForChannel } from './post';
import { addReaction, getIsReactionAlreadyAddedToPost, handleReactionToLatestPost, toggleReaction } from './reaction';
import { createPost } from './send_post';

// Vitest moves these calls above the imports, so each factory has to load its module itself and
// can't use an imported name.
vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/managers/websocket_manager', async () => (await import('@/actions/testing/test_platform')).silence);
vi.mock('@/utils/log');

const { REACTION_ADDED, REACTION_REMOVED } = WebsocketEvents;
const { server, getStore, getAnn, getBob, getBoats, hear, read, requests, fault } = openTestChannels();
/**
 * Gives one name for each stored row, so two users with the same emoji give two entries.
 */
const reactions = (postId: string) => read(`select emoji_name from Reaction where post_id = '${postId}'`);

test('a reaction goes by the first name of its emoji, is there once, and can be taken back', async () => {
  const { id } = await getAnn().post(getBoats().id, 'Ready?');
  await toggleReaction(server.url, id, 'thumbsup');
  // Both the reaction and the recent emoji are stored under "+1", the first name of "thumbsup".
  expect([await reactions(id), await getRecentReactions(getStore().database)]).toEqual([['+1'], ['+1']]);
  await requests();
  // The reaction is there already, so `react` returns before it wishes for anything, and no
  // request goes out.
  expect(await addReaction(server.url, id, '+1')).toEqual({});
  expect(await requests()).toEqual([]);
  // The server's event reports the reaction that the app has stored itself; it must not add a
  // second row.
  await hear(REACTION_ADDED);
  expect(await reactions(id)).toEqual(['+1']);
  await toggleReaction(server.url, id, 'thumbsup');
  expect(await reactions(id)).toEqual([]);
});

test('a reaction that another app has stored under another name can be taken back', async () => {
  const { id } = await getAnn().post(getBoats().id, 'Ready?');
  for (const user of [getAnn(), getBob()]) {
    // Asks the server directly because `addReaction` would store "+1". This way the name
    // "thumbsup" gets into the database.
    await user.ask('POST', '/reactions', { user_id: user.id, post_id: id, emoji_name: 'thumbsup' });
  }
  // Both events must have arrived before they are heard, as the check below counts two rows.
  await expect.poll(() => getBob().heard.filter((event) => event === REACTION_ADDED)).toHaveLength(2);
  await hear(REACTION_ADDED);
  expect(await reactions(id)).toHaveLength(2);
  // The stored name is "thumbsup", but names are compared by their first alias, so asking for "+1"
  // finds it.
  expect(await getIsReactionAlreadyAddedToPost(server.url, id, '+1')).toBe(true);
  await toggleReaction(server.url, id, '+1');
  await hear(REACTION_REMOVED);
  expect(await reactions(id)).toHaveLength(1);
  expect(await getIsReactionAlreadyAddedToPost(server.url, id, '+1')).toBe(false);
  // The removal has to name the emoji as it is stored; then the server drops Bob's reaction and
  // keeps Ann's.
  expect(await getAnn().ask('GET', `/posts/${id}/reactions`)).toMatchObject([{ user_id: getAnn().id }]);
});

test('a reaction without a post goes to the newest that others see too, in a thread without replies to its first', async () => {
  const { id } = await getAnn().post(getBoats().id, 'Ready?');
  const react = () => handleReactionToLatestPost(server.url, 'tada', { add: true, channelId: getBoats().id });
  // Ann's post is on the server but not in the local database yet, so there is nothing to react
  // to.
  expect((await react()).error).toBeInstanceOf(Error);
  await fetchPostsForChannel(server.url, getBoats().id);
  // This message and the failed one below are newer than Ann's post, but neither is on the server,
  // so the reaction has to pass over both.
  await sendEphemeralPost(server.url, 'Only you see this', { channelId: getBoats().id });
  await fault('POST', '/posts$', { status: 500 });
  await createPost(server.url, { channel_id: getBoats().id, message: 'Not sent' });
  await react();
  expect(await reactions(id)).toEqual(['tada']);
  // The thread has no replies, so its first post is also its newest.
  await handleReactionToLatestPost(server.url, 'tada', { add: false, rootId: id });
  expect(await reactions(id)).toEqual([]);
});

test('of the recent emoji the last one used comes first, and 27 are kept', async () => {
  const recent = async (...names: string[]) => {
    await addRecentReaction(server.url, names);
    return getRecentReactions(getStore().database);
  };
  await recent('cat', 'dog', 'thumbsup');
  // Names go to the front one after the other, and a known one moves: from "+1", "dog", "cat",
  // first "dog" and then "cow" come to the front.
  expect(await recent('dog', 'cow')).toEqual(['cow', 'dog', '+1', 'cat']);
  const many = Array.from({ length: 26 }, (_, i) => `custom${i}`);
  // 26 new names leave room for one of the four old ones, the latest: "cow".
  expect(await recent(...many)).toEqual([...many.reverse(), 'cow']);
});

test('custom emoji are looked up together, and found ones are stored once', async () => {
  for (const name of ['pelican', 'nothing', 'pelican']) fetchCustomEmojiInBatch(server.url, name);
  await expect.poll(() => read('select name from CustomEmoji')).toEqual(['pelican']);
  // "pelican" was asked for twice but requested once. The order of the requests doesn't matter,
  // hence the sorting.
  expect((await requests()).sort()).toEqual(['GET /emoji/name/nothing', 'GET /emoji/name/pelican']);
  const write = vi.spyOn(getStore().operator, 'batchRecords');
  for (let i = 0; i < 2; i++)
    expect((await searchCustomEmojis(server.url, 'arb')).data).toMatchObject([{ name: 'harbour' }]);
  // The second search finds the emoji stored already and writes nothing.
  expect(write).toHaveBeenCalledTimes(1);
});

test('an emoji whose picture is gone is forgotten, or replaced if it was made anew; no answer changes nothing', async () => {
  const { database, operator } = getStore();
  const names = ['scrapped', 'harbour', 'berth_a01'];
  // Stores the emoji under ids that the server doesn't know, as if they had been made anew or
  // deleted since.
  await operator.handleCustomEmojis({
    emojis: names.map((name) => ({ id: `old ${name}`, name })),
    prepareRecordsOnly: false,
  });
  await addRecentReaction(server.url, ['tada', 'scrapped']);
  await requests();
  // Keeps failing for more than one request, so that trying again doesn't bring an answer either.
  await fault('GET', 'berth_a01', { status: 503, times: 9 });
  for (const name of [...names, ...names]) fetchCustomEmojiInBatch(server.url, name);
  await expect.poll(() => getRecentReactions(database)).toEqual(['tada']);
  const { id } = await getAnn().ask<{ id: string }>('GET', '/emoji/name/harbour');
  // "scrapped" is gone, "harbour" has the server's id, and "berth_a01" keeps its old one because
  // nothing was learned about it.
  expect((await read('select id from CustomEmoji')).sort()).toEqual([id, 'old berth_a01'].sort());
});
