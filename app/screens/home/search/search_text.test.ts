/*
 * Checks how typed search text becomes what the server reads, how filters are dropped for another
 * team, and which terms are marked in a found post. The cases are tables of input and expected
 * output.
 */
import { expect, test } from 'vitest';
import { getSearchParams, patternsOfPosts, removeChannelAndUserFiltersFromString } from './search_text';

test.each([
  '“red boat”',
  '„red boat“',
  '»red boat«',
  '«\u00a0red boat\u00a0»',
  '‹red boat›',
  '‚red boat‘',
  '「red boat」',
])('the phrase %s is sent in straight quotes, and a filter adds its extensions', (phrase) =>
  expect(getSearchParams(phrase, 'PRESENTATIONS').terms).toBe('"red boat" ext:ppt ext:pptx ext:odp'),
);

// The İ in "Berlİn" stays, as no colon follows its n. Wide digits become plain within the date
// filter, but the `１２` standing alone is kept.
test.each([
  ['İn:boats from：ann Berlİn', 'In:boats from:ann Berlİn'],
  ['－雨 ＃港 from:＠ann on：２０２７－０１－３１ １２', '-雨 #港 from:@ann on:2027-01-31 １２'],
])('filters from Turkish and East Asian keyboards are sent as such: %s', (text, terms) =>
  expect(getSearchParams(text, 'ALL').terms).toBe(terms),
);

// "login:" ends in "in:" but is no filter, because a letter stands before it. `on:` stays, since a
// date holds in any team.
test.each([
  ['From: ann boat in:photos', 'boat'],
  ['boat -channel:photos', 'boat'],
  ['İn:photos from：ann boat', 'boat'],
  ['login: failed on:2025-07-01', 'login: failed on:2025-07-01'],
])('in another team %j becomes %j', (text, rest) => expect(removeChannelAndUserFiltersFromString(text)).toBe(rest));

test.each([
  ['sail', { p1: ['sailing', 'sails'] }, ['sailing', 'sails']],
  ['sail', { p2: ['sails'] }, []],
  ['sail', { p1: [7, null, '', 'sails'], p2: 'sails' }, ['sails']],
  ['a sail from:ann', undefined, ['sail', 'a']],
  ['sail "red boat"', { p1: ['red'] }, ['red boat', 'sail']],
])('a search for %j with the matches %j marks %j', (text, matches, terms) => {
  expect((patternsOfPosts(text, matches)('p1') ?? []).map(({ term }) => term)).toEqual(terms);
});
