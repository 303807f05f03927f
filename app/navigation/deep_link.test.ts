import { expect, test } from 'vitest';
import { matchDeepLink, parseDeepLink } from './deep_link';

const ID = 'abcdefghijklmnopqrstuvwxyz';

test.each([
  ['https://Chat.example/team/channels/town-square', 'channel', 'chat.example', 'town-square'],
  ['//chat.example:8065/team/channels/~x', 'invalid'],
  ['http://chat.example/sub/team/messages/@john.doe', 'dm', 'chat.example/sub', 'john.doe'],
  ['http://chat.example/team/messages/0a1b', 'gm', 'chat.example', '0a1b'],
  [`http://chat.example/team/pl/${ID}`, 'permalink', 'chat.example', ID],
  [`http://chat.example/team/pl/${ID}x`, 'invalid'],
  [`http://chat.example/Team/pl/${ID}`, 'invalid'],
  ['http://chat.example/team/channels/town-square?a=1', 'invalid'],
  ['http://chat.example/go?to=//b.example/team/channels/x', 'invalid'],
  ['http://chat.example/team/other/x', 'invalid'],
  ['http://chat.example', 'invalid'],
])('%s is a link of type "%s"', (url, type, serverUrl = undefined, target = undefined) => {
  const { data, ...link } = parseDeepLink(url);
  expect(link).toEqual({ type, url });
  expect(data?.serverUrl).toBe(serverUrl);
  expect(data?.channelName ?? data?.userName ?? data?.postId).toBe(target);
  expect(data?.teamName).toBe(data && 'team');
});

test.each([
  ['chat.example', 'chat.example'],
  ['Chat.example:8065/', 'chat.example:8065'],
  ['chat.example/login', 'chat.example'],
  ['chat.example/sub/path/signup/', 'chat.example/sub/path'],
  ['chat..example//sub%2Fpath', 'chatexample/sub/path'],
  ['chat.example/%', undefined],
  ['chat.example/?a=1', undefined],
])('as a server, %s is %s', (path, serverUrl) => {
  expect(parseDeepLink(`https://${path}`, { asServer: true }).data?.serverUrl).toBe(serverUrl);
});

test.each([
  ['/team/channels/x', 'https://chat.example', undefined, 'https://chat.example/team/channels/x'],
  ['/team/channels/x', '', 'https://site.example/', 'https://site.example/team/channels/x'],
  ['https://b.example/team/channels/x', 'https://chat.example', undefined, 'https://b.example/team/channels/x'],
  ['b.example/team/channels/x', 'https://chat.example', undefined, 'b.example/team/channels/x'],
  ['https://chat.example', 'https://chat.example', undefined, undefined],
  ['/team/channels/x', '', '', undefined],
])('in a message, the link %s on "%s" leads to %4$s', (link, serverUrl, siteUrl, url) => {
  expect(matchDeepLink(link, serverUrl, siteUrl)?.url).toBe(url);
});
