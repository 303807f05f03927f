import { expect, test, vi } from 'vitest';
import { openTestSession } from '@/client/testing/test_session';
import { Client } from './client';

const sent: string[] = [];
const recording = new Client(
  openTestSession('https://chat.example.com', async (method, path, { body, headers }) => {
    const added = JSON.stringify(headers).replace('{}', '');
    sent.push([method, path, JSON.stringify(body), added].filter(Boolean).join(' '));
    return { ok: true, code: 200, headers: {}, data: path.includes('/threads?') ? { threads: null } : null };
  }),
);

const V4 = '/api/v4';

test.each<[string, () => Promise<unknown>, string]>([
  [
    'false, 0 and "" travel',
    () => recording.getAllChannels(),
    `GET ${V4}/channels?page=0&per_page=60&not_associated_to_group=&exclude_default_channels=false&include_total_count=false`,
  ],
  ['absent values do not', () => recording.getAllChannelsFromAllTeams(), `GET ${V4}/users/me/channels?`],
  [
    'the user comes first, its channel leads',
    () => recording.removeFromChannel('u', 'c'),
    `DELETE ${V4}/channels/c/members/u`,
  ],
  [
    'the post comes first, its reader leads',
    () => recording.acknowledgePost('p', 'u'),
    `POST ${V4}/users/u/posts/p/ack`,
  ],
  [
    'an option does not replace an argument',
    () => recording.getProfilesInTeam('t', { perPage: 60, active: true, in_team: 'other' }),
    `GET ${V4}/users?active=true&in_team=t&page=0&per_page=60&sort=`,
  ],
  [
    'people are completed 25 at a time',
    () => recording.autocompleteUsers('ann & bo', 't', { channelId: 'c' }),
    `GET ${V4}/users/autocomplete?in_team=t&name=ann%20%26%20bo&in_channel=c&limit=25`,
  ],
  [
    'unless other options are given',
    () => recording.autocompleteUsers('ann', 't', { limit: 0 }),
    `GET ${V4}/users/autocomplete?in_team=t&name=ann`,
  ],
  [
    'a thread is read in pages',
    () => recording.getPostThread('p', { fromPost: 'q', fromCreateAt: 5, direction: 'down' }),
    `GET ${V4}/posts/p/thread?skipFetchThreads=false&collapsedThreads=false&collapsedThreadsExtended=false&direction=down&perPage=60&fromPost=q&fromCreateAt=5`,
  ],
  [
    'or whole',
    () => recording.getPostThread('p', { fetchAll: true }),
    `GET ${V4}/posts/p/thread?skipFetchThreads=false&collapsedThreads=false&collapsedThreadsExtended=false&direction=up`,
  ],
  [
    'old servers know the page size of threads by another name',
    () => recording.getThreads('me', 't', { perPage: 30, serverVersion: '5.37.1' }),
    `GET ${V4}/users/me/teams/t/threads?extended=true&before=&after=&deleted=false&unread=false&since=0&totalsOnly=false&excludeDirect=false&pageSize=30`,
  ],
  [
    'than new ones',
    () => recording.getThreads('me', 't', { perPage: 30, serverVersion: '10.2' }),
    `GET ${V4}/users/me/teams/t/threads?extended=true&before=&after=&deleted=false&unread=false&since=0&totalsOnly=false&excludeDirect=false&per_page=30`,
  ],
  [
    'a thread is left with a DELETE that has a body',
    () => recording.updateThreadFollow('me', 't', { threadId: 'p', following: false }),
    `DELETE ${V4}/users/me/teams/t/threads/p/following {}`,
  ],
  [
    'a channel is found by the names of its team and its own',
    () => recording.getChannelByNameAndTeamName('harbour', 'low tide'),
    `GET ${V4}/teams/name/harbour/channels/name/low%20tide?include_deleted=false`,
  ],
  [
    'a channel is left for another one',
    () => recording.viewMyChannel('c', { previousChannelId: 'b' }),
    `POST ${V4}/channels/members/me/view {"channel_id":"c","prev_channel_id":"b","collapsed_threads_supported":true}`,
  ],
  [
    'a bookmark can move to place 0, and the server hears which connection moves it',
    () => recording.updateChannelBookmarkSortOrder('c', 'b', { newSortOrder: 0, connectionId: 'mine' }),
    `POST ${V4}/channels/c/bookmarks/b/sort_order 0 {"Connection-Id":"mine"}`,
  ],
  [
    'posts are searched in one team',
    () => recording.searchPosts('t', 'tide', { isOrSearch: true }),
    `POST ${V4}/teams/t/posts/search {"terms":"tide","is_or_search":true}`,
  ],
  [
    'or in all of them, as files are',
    () => recording.searchFilesWithParams('', { terms: 'tide', is_or_search: false, page: 2 }),
    `POST ${V4}/files/search {"terms":"tide","is_or_search":false,"page":2}`,
  ],
  [
    'people sign up by themselves',
    () => recording.createUser({ username: 'ann' }, { token: '' }),
    `POST ${V4}/users {"username":"ann"}`,
  ],
  [
    'or with an invitation',
    () => recording.createUser({ username: 'ann' }, { token: 'a b', inviteId: 'i' }),
    `POST ${V4}/users?t=a%20b&iid=i {"username":"ann"}`,
  ],
  [
    'no browser keeps a login',
    () => recording.loginById('u', 'secret'),
    `POST ${V4}/users/login {"device_id":"","id":"u","password":"secret","token":""} {"Cache-Control":"no-store"}`,
  ],
  [
    'apps hear that a phone asks',
    () =>
      recording.executeAppCall(
        { path: '/x', context: { user_agent: 'web', channel_id: 'c' } },
        { trackAsSubmit: true },
      ),
    'POST /plugins/com.vorlinde.apps/api/v1/call {"path":"/x","context":{"user_agent":"mobile","channel_id":"c","track_as_submit":true}}',
  ],
  [
    'names stay within their part of the path',
    () => recording.doPostAction('p', 'a/b c?d#e%2e'),
    `POST ${V4}/posts/p/actions/a%2Fb%20c%3Fd%23e%252e {"selected_option":""}`,
  ],
  [
    'and ids within their part of the query',
    () => recording.getCommandsList('t&x=1#é:'),
    `GET ${V4}/commands?team_id=t%26x=1%23é:`,
  ],
])('%s', async (_rule, request, expected) => {
  sent.length = 0;
  await request();
  expect(sent).toEqual([expected]);
});

test('no name leads up the path', () => {
  expect(() => recording.getUser('..')).toThrow();
  expect(new URL(recording.getSystemEmojiImageUrl('.\t./..\n')).pathname).toBe('/static/emoji/.%09.%2F..%0A.png');
});

test('a page of a list can come with the number of all entries', async () => {
  const answer = { teams: [], total_count: 70 };
  const session = openTestSession('', async () => ({ ok: true, code: 200, headers: {}, data: answer }));
  const client = new Client(session);
  expect(await client.getTeams({ includeTotalCount: true })).toBe(answer);
  await expect(client.getTeams()).rejects.toThrow(); // an answer of another kind than was asked for
});

test('errors are reported only to a server that wants them', async () => {
  sent.length = 0;
  const client = new Client(recording.apiClient);
  await expect(client.logClientError('Torn sail')).rejects.toMatchObject({ message: 'Logging disabled.' });
  client.enableLogging = true;
  await client.logClientError('Torn sail');
  expect(sent).toEqual([`POST ${V4}/logs {"message":"Torn sail","level":"ERROR"}`]);
});

test('pictures get a new address when they change', () => {
  expect(recording.getProfilePictureUrl('u', 0)).toBe(`${V4}/users/u/image`);
  expect(recording.getProfilePictureUrl('u', 5)).toBe(`${V4}/users/u/image?_=5`);
  expect(recording.getFileThumbnailUrl('f', 5)).toBe(`https://chat.example.com${V4}/files/f/thumbnail?5`);
});

test('an upload tells how it goes, also when its end is not understood', async () => {
  const upload = vi.fn(() =>
    Object.assign(Promise.resolve({ ok: true, code: 201, headers: {} }), {
      async progress(tell: (fraction: number, bytes: number) => void) {
        tell(1, 10);
        return { ok: true, code: 201, headers: {} };
      },
      cancel: vi.fn(),
    }),
  );
  const client = new Client({ ...recording.apiClient, upload });
  const told = vi.fn();
  const fault = new Error('no file in the answer');
  const complete = () => {
    throw fault;
  };
  const cancel = client.uploadAttachment({ localPath: '/cache/a.png' }, 'c', {
    onProgress: told,
    onComplete: complete,
    onError: told,
    isBookmark: true,
  });
  await expect.poll(() => told.mock.calls).toEqual([[1, 10], [fault]]);
  expect(upload).toHaveBeenCalledWith(
    `${V4}/files?bookmark=true`,
    '/cache/a.png',
    expect.objectContaining({ multipart: { data: { channel_id: 'c' } }, timeoutInterval: 180_000 }),
  );
  cancel();
  expect(upload.mock.results[0]?.value.cancel).toHaveBeenCalled();
  expect(() => client.uploadAttachment({}, 'c', { onProgress: told, onComplete: told, onError: told })).toThrow(
    'file does not have local path defined',
  );
});
