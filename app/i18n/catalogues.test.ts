/*
 * Holds the catalogues that the app ships to the rules of `faultsOf`, then proves with small
 * faulty catalogues that the rules catch what they should. The last test loads shipped catalogues
 * and formats a count with them, which covers plural forms and number separators together.
 */
import { expect, test } from 'vitest';
import { chunks } from './catalogue/chunks';
import { loadTranslation } from './catalogues';
import { getIntlShape } from './messages';
import { faultsOf, readLanguage, SOURCES } from './testing/check_catalogue';

/**
 * Turns "./pt-BR.json" into "pt-BR". A catalogue added to the folder is thus tested without a
 * change here.
 */
const TAGS = Object.keys(chunks).map((path) => path.slice('./'.length, -'.json'.length));

test.each(TAGS)('the catalogue of %s keeps the rules', (tag) => {
  expect(faultsOf(readLanguage(tag))).toEqual([]);
});

test.each([
  ['de', 'channel_header.member_count', '{anzahl, plural, one {# Mitglied} other {# Mitglieder}}', 'arguments'],
  ['de', 'channel_header.member_count', '{count, plural, one {# Mitglied}', 'parse'],
  ['ru', 'channel_header.member_count', '{count, plural, one {# участник} other {# участника}}', 'plural category'],
  ['de', 'archivedChannelMessage', 'Dieser Kanal ist archiviert.', 'bold marks'],
  ['de', 'last_users_message.first', '{firstUser} und', 'both ends'],
  ['fr', 'account.logout_from', "Quitter l'{serverName}", 'apostrophe'],
  ['ru', 'account.settings', 'Hастройки', 'own letters'],
  ['de', 'account.settings', 'Settings', 'equal to English'],
  ['de', 'account.settings', '', 'missing'],
  ['de', 'account.nothing', 'Nichts', 'no id'],
])('the check finds in %s under %s what is wrong with %j', (tag, id, text, rule) => {
  const catalogue = { [id]: text };
  // Limits the check to the one id, or all others would be reported as missing. An unknown id is
  // reported before `only` is looked at, so an empty list does for it.
  const only = id in SOURCES ? [id] : [];
  const differs = rule === 'plural category' ? { [id]: 'Another branch has that form.' } : {}; // which is no excuse
  const guide = { address: '', style: [], terms: {}, english: [], only, same: [], differs };
  // The indent of 2 matters: `faultsOf` finds the written ids by it.
  const faults = faultsOf({ tag, file: JSON.stringify(catalogue, null, 2), catalogue, guide });
  expect(faults).toContainEqual(expect.stringContaining(rule));
});

// "nl-BE" reads the Dutch texts, while "es_MX" and "pt-PT" have no catalogue and read English.
test.each([
  ['nl-BE', 12345, /^12\.345 /],
  ['sv', 12345, /^12\u00a0345 /],
  ['ru', 21, /^21 участник$/],
  ['ru', 5, /^5 участников$/],
  ['pl', 23, /^23 członków$/],
  ['es_MX', 1, /^1 member$/],
  ['pt-PT', 2, /^2 members$/],
])('under %s, %i members read %s', async (tag, count, text) => {
  // Without the wait, the formatter would still be the English one.
  await loadTranslation(tag);
  expect(getIntlShape(tag).formatMessage({ id: 'channel_header.member_count' }, { count })).toMatch(text);
});
