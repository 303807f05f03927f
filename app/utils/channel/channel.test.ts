/*
 * Checks how channels are named, found, sorted and picked as the default. The helpers run directly
 * on small literal objects, some in the server's form with `display_name` and some in the
 * database's with `displayName`, because several helpers accept both. Tests share no changing
 * state, so they can run in any order. Names with a random part are matched by pattern, since they
 * differ on each run.
 */
import { expect, test } from 'vitest';
import { ServerErrors } from '@/constants/server_errors';
import { getIntlShape } from '@/i18n/messages';
import type { ApiChannelType } from '@/types/channel';
import { getUserIdFromChannelName } from '@/utils/user/user';
import {
  extractChannelDisplayName,
  filterChannelsMatchingTerm,
  generateChannelNameFromDisplayName,
  getDirectChannelName,
  replaceTakenName,
  selectDefaultChannelForTeam,
  sortChannelsByDisplayName,
  validateDisplayName,
} from './channel';

// The ids are put in order, so it doesn't matter who starts the conversation. In one with oneself,
// the other member is the user.
test('both members of a direct message find its name and each other', () => {
  expect(getDirectChannelName('b', 'a')).toBe('a__b');
  expect(getDirectChannelName('a', 'b')).toBe('a__b');
  expect(['a', 'b'].map((id) => getUserIdFromChannelName(id, 'a__b'))).toEqual(['b', 'a']);
  expect(getUserIdFromChannelName('a', getDirectChannelName('a', 'a'))).toBe('a');
});

// "DEV" finds `x1` by its display name and `dev-null` by its name, whatever the case. "null" must
// not match the null entry or absent names as if they were text, while an empty term matches every
// real channel.
test.each([
  ['DEV', ['developers', 'dev-null']],
  ['null', []],
  ['', ['developers', 'dev-null', 'x']],
])('"%s" finds channels by their beginning', (term, found) => {
  const channels = [
    { name: 'x1', display_name: 'Developers', id: 'developers' },
    null,
    { name: 'dev-null', display_name: '', id: 'dev-null' },
    { id: 'x' },
  ];
  expect(filterChannelsMatchingTerm(channels, term).map(({ id }) => id)).toEqual(found);
});

/**
 * The form of a UUID: 36 hex digits and dashes.
 */
const RANDOM = expect.stringMatching(/^[0-9a-f-]{36}$/);

// A remainder without Latin letters is kept only if no letters were lost: "2024" stays, but "会議 1"
// would shrink to "1".
test.each([
  ['Off Topic', 'off-topic'],
  ['Büro 1', 'buro-1'],
  ['2024', '2024'],
  ['Marketing 마케팅', 'marketing'],
  ['1º turno', '1-turno'],
  ['R&D 開発', 'rd'],
  ['営業_Osaka', 'osaka'],
  ['日本語', RANDOM],
  ['会議 1', RANDOM], // not "1", which others have too
])('the channel "%s" gets a name for its link', (displayName, name) => {
  expect(generateChannelNameFromDisplayName(displayName)).toEqual(name);
});

test('a taken name gets another end, and stays short enough, if what it is taken by is called otherwise', async () => {
  const taken = { server_error_id: ServerErrors.DUPLICATE_CHANNEL_NAME };
  const replace = (displayName: string, taker?: string, refusal: unknown = taken) =>
    replaceTakenName(refusal, displayName, async () => {
      // Without a `taker` the search fails. The first case below still succeeds, which shows that
      // a display name with lost letters needs no search.
      if (!taker) throw new Error('unseen');
      return { display_name: taker };
    });
  // 59 letters, a dash and 4 random characters make 64, the longest name allowed.
  expect(await replace(`東${'a'.repeat(63)}`)).toMatch(/^a{59}-[0-9a-f]{4}$/);
  expect(await replace('IT', 'IT отдел')).toMatch(/^it-[0-9a-f]{4}$/);
  // Case, blanks and dashes don't make another name, so the user hears that it is taken.
  await expect(replace('Low-Tide', 'low tide')).rejects.toBe(taken);
  await expect(replace('Irmak', 'ırmak')).rejects.toBe(taken);
  // No letters are lost here, so the taker is looked for. When that fails, the first refusal is
  // thrown and not "unseen".
  await expect(replace('Café')).rejects.toBe(taken);
  // A refusal for another reason passes through, even though this name has lost letters.
  await expect(replace('Café 東京', 'Café', 'other')).rejects.toBe('other');
});

test('channels in both forms sort by display name, then by name', () => {
  const channels = [
    { name: 'b', displayName: 'Room 10' },
    { name: 'c', display_name: 'room 2' },
    { name: 'a2', displayName: 'Same' },
    { name: 'a1', display_name: 'Same' },
  ];
  channels.sort((a, b) => sortChannelsByDisplayName('en', a, b));
  expect(channels.map(({ name }) => name)).toEqual(['c', 'b', 'a1', 'a2']);

  // Turkish puts dotless "I" before dotted "İ", which an English order wouldn't tell apart in this
  // way.
  const turkish = ['izin', 'Işık', 'İlan', 'Irmak'].map((displayName) => ({ name: '', displayName }));
  turkish.sort((a, b) => sortChannelsByDisplayName('tr', a, b));
  expect(turkish.map(({ displayName }) => displayName)).toEqual(['Irmak', 'Işık', 'İlan', 'izin']);
});

test.each([
  ['a member of it', ['town', 'z'], [], 'town'],
  ['someone who may join it', ['z'], ['join_public_channels'], 'town'],
  ['someone who may not', ['z', 'b', 'private', 'elsewhere'], [], 'b'],
  ['someone without any channel', [], [], 'town'],
])('the default channel is the one for %s', (_, joined, permissions, selected) => {
  const channel = (id: string, type: 'O' | 'P' = 'O', team_id = 't1') => ({
    id,
    name: id,
    display_name: id,
    type,
    team_id,
  });
  // In the third case "b" wins: "a" comes earlier but isn't joined, "private" isn't open and
  // "elsewhere" is in another team. The default channel is recognised by its name "town-square",
  // not by its id.
  const channels = [
    channel('z'),
    channel('b'),
    channel('a'),
    channel('private', 'P'),
    channel('elsewhere', 'O', 't2'),
    { ...channel('town'), name: 'town-square' },
  ];
  const memberships = joined.map((channel_id) => ({ channel_id }));
  expect(selectDefaultChannelForTeam(channels, memberships, { teamId: 't1', roles: [{ permissions }] })?.id).toBe(
    selected,
  );
});

test.each([
  ['', 'Channel name is required'],
  ['x'.repeat(64), ''],
  ['x'.repeat(65), 'Channel name must be less than 64 characters'],
])('a display name is checked: %s', (name, error) => {
  expect(validateDisplayName(getIntlShape('en'), name)).toEqual({ error });
});

// A blank direct message name falls back to the stored one. For a group the stored name wins
// unless the new one was worked out here. `JSON.parse` brings in a null that the types would
// forbid.
test.each<[ApiChannelType, string, boolean, string | undefined, string]>([
  ['D', ' bob ', false, 'alice', 'bob'],
  ['D', '  ', false, 'alice', 'alice'],
  ['D', '', false, undefined, ''],
  ['G', 'ann, bob', false, 'Ann, Bob', 'Ann, Bob'],
  ['G', 'ann, bob', true, 'Ann, Bob', 'ann, bob'],
  ['G', 'ann, bob', false, undefined, 'ann, bob'],
  ['O', '', false, 'Old', ''],
  ['O', 'Boats\r\n\nNext', false, undefined, 'Boats Next'],
  ['O', JSON.parse('null'), false, undefined, ''],
])('type %s named %j, worked out here: %j, over the stored name %j is %j', (type, display_name, fake, stored, name) => {
  const record = stored === undefined ? undefined : { displayName: stored };
  expect(extractChannelDisplayName({ type, display_name, fake }, record)).toBe(name);
});
