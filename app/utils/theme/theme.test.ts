/*
 * Checks how stored themes become whole ones. `setThemeDefaults` gets objects, while `readTheme`
 * gets the JSON text and drops unreadable colours before it hands the rest to `setThemeDefaults`.
 * Denim is the measure throughout, since it fills the gaps.
 */
import { expect, test } from 'vitest';
import { Preferences } from '@/constants';
import { readTheme, setThemeDefaults } from './theme';

const { denim, indigo } = Preferences.THEMES;

// Names are looked up with their case. In small letters the name is unknown, so the theme keeps it
// as its type and gets denim's colours. `toBe` shows that a known name gives the shared object
// itself, not a copy.
test('a theme with the name of a built-in one is that one', () => {
  expect(setThemeDefaults({ type: 'Vorlinde Dark', sidebarBg: '#ffffff' })).toBe(indigo);
  expect(setThemeDefaults({ type: 'vorlinde dark' })).toEqual({ ...denim, type: 'vorlinde dark' });
});

// Only null and undefined take denim's colour; an empty text stays empty. The old name is copied
// after the loop that makes small letters, so its value keeps its capitals. The derived team bar
// is the header with a fifth of black.
test.each([
  ['nothing but a header', { sidebarHeaderBg: '#192A4D' }, { sidebarHeaderBg: '#192a4d', sidebarTeamBarBg: '#14213d' }],
  ['its own team bar', { sidebarHeaderBg: '#192A4D', sidebarTeamBarBg: '#ABCDEF' }, { sidebarTeamBarBg: '#abcdef' }],
  ['an old name for a colour', { mentionBj: '#ABCDEF' }, { mentionBg: '#ABCDEF' }],
  ['empty and missing colours', { linkColor: '', buttonBg: null }, { linkColor: '', buttonBg: denim.buttonBg }],
])('a custom theme is made whole: %s', (_, stored, expected) =>
  expect(setThemeDefaults({ type: 'custom', ...stored })).toMatchObject({
    ...denim,
    type: 'custom',
    sidebarHeaderBg: denim.sidebarHeaderBg,
    ...expected,
  }),
);

// `codeTheme` is a name and no colour, so "monokai" must pass the check that drops "harbour blue".
test('of a stored theme, what is no colour or no text counts as missing', () => {
  const stored = { type: 'custom', sidebarBg: 'harbour blue', sidebarText: '#FFF', linkColor: 5, codeTheme: 'monokai' };
  expect(readTheme(JSON.stringify(stored))).toEqual({
    ...denim,
    ...{ type: 'custom', sidebarText: '#fff', codeTheme: 'monokai' },
  });
});
