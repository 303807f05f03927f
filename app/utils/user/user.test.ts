import { Alert } from 'react-native';
import { expect, test, vi } from 'vitest';
import { getIntlShape } from '@/i18n/messages';
import { FOREIGN_WORDS } from '@/utils/text/testing/foreign_words';
import {
  confirmOutOfOfficeDisabled,
  displayGroupMessageName,
  displayUsername,
  filterProfilesMatchingTerm,
  getEmailInterval,
  getNotificationProps,
  getSuggestionsSplitByMultiple,
  getTimezone,
  getTimezoneRegion,
  getUserCustomStatus,
  getUserTimezoneProps,
  isCustomStatusExpired,
  isRoleInRoles,
  removeUserFromList,
  sortCustomProfileAttributes,
} from './user';

const named = (
  username: string,
  { nickname = '', firstName = '', lastName = '' }: { nickname?: string; firstName?: string; lastName?: string } = {},
) => ({
  id: username,
  username,
  nickname,
  first_name: firstName,
  last_name: lastName,
});

test.each([
  ['nickname_full_name', named('ann', { nickname: 'Annie', firstName: 'Ann', lastName: 'Lee' }), 'Annie'],
  ['nickname_full_name', named('ann', { firstName: 'Ann', lastName: 'Lee' }), 'Ann Lee'],
  ['nickname_full_name', named('ann', { nickname: '  ', firstName: 'Ann' }), 'ann'],
  ['nickname_full_name', named('ann'), 'ann'],
  ['full_name', named('ann', { nickname: 'Annie', lastName: 'Lee' }), 'Lee'],
  ['full_name', { username: 'ann', nickname: '', firstName: 'Ann', lastName: 'Lee' }, 'Ann Lee'],
  ['full_name', named('ann', { firstName: 'Ann', lastName: 'Lee\n\n\nNext' }), 'Ann Lee Next'],
  ['username', named('ann', { nickname: 'Annie', firstName: 'Ann' }), 'ann'],
  [undefined, undefined, 'Someone'],
])('with the setting %s, %o shows as %s', (setting, user, name) => {
  expect(displayUsername(user, { locale: 'en', teammateNameDisplay: setting })).toBe(name);
});

test('a group message is named after the others', () => {
  const users = [named('me'), named('user10'), named('Zoe'), named('user2')];
  expect(displayGroupMessageName(users, { locale: 'en', teammateNameDisplay: 'username', excludeUserId: 'me' })).toBe(
    'user2, user10, Zoe',
  );
  expect(
    displayUsername(undefined, { locale: 'en', teammateNameDisplay: 'username', useFallbackUsername: false }),
  ).toBe('');
});

test.each([
  ['@LEE', ['ann']],
  ['n l', ['ann']],
  ['lee ann', ['ann']],
  ['nnl', []], // the end of one name and the beginning of another are no word
  ['bo ', ['bob']],
  ['example.org', ['bob']],
  ['@', ['ann', 'ivy', 'hana', 'dave', 'bob']],
  ['山田 花子', ['hana']],
  ['山田花子', ['hana']],
  ['花子山田', ['hana']],
  ['david chan', ['dave']],
  ['nobody', []],
  ['isik', ['ivy']],
])('"%s" finds users', (term, found) => {
  const users = [
    named('ann', { firstName: 'Ann', lastName: 'Lee' }),
    undefined,
    named('ivy', { lastName: FOREIGN_WORDS.istanbul.name }),
    named('hana', { firstName: '花子', lastName: '山田' }),
    named('dave', { firstName: 'David', lastName: 'Chan 陳大文' }),
    { username: 'bob', email: 'b@Example.org' },
  ];
  expect(filterProfilesMatchingTerm(users, term).map(({ username }) => username)).toEqual(found);
});

test.each([
  ['a.b.c', ['.'], ['a.b.c', '.b.c', 'b.c', '.c', 'c']],
  ['a b', [' '], ['a b', 'b']],
  ['a.b-c', ['.', '-'], ['a.b-c', '.b-c', 'b-c', '-c', 'c']],
])('%s split by %j has the endings %j', (term, separators, endings) => {
  expect(getSuggestionsSplitByMultiple(term, separators)).toEqual(endings);
});

test('lists of roles, users and profile attributes', () => {
  expect(isRoleInRoles('system_user system_admin', 'system_admin')).toBe(true);
  expect(isRoleInRoles('system_administrator', 'system_admin')).toBe(false);
  const [first, second, last] = [{ id: 'a' }, { id: 'b' }, { id: 'a' }];
  expect(removeUserFromList('a', [first, second, last])).toEqual([first, second]);
  expect(removeUserFromList('c', [first, second])).toEqual([first, second]);
  const attributes = [{ name: 'b' }, { name: 'a' }, { name: 'z', sort_order: 0 }];
  expect(attributes.sort(sortCustomProfileAttributes).map(({ name }) => name)).toEqual(['z', 'a', 'b']);
});

test.each([
  [undefined, ''],
  ['true', 'Europe/Rome'],
  [true, 'Europe/Rome'],
  ['false', 'Asia/Tokyo'],
])('with the automatic time zone %s, %s holds', (useAutomaticTimezone, zone) => {
  const zones = { automaticTimezone: 'Europe/Rome', manualTimezone: 'Asia/Tokyo' };
  expect(getTimezone(useAutomaticTimezone === undefined ? undefined : { ...zones, useAutomaticTimezone })).toBe(zone);
});

test('time zones for the settings', () => {
  const timezone = { useAutomaticTimezone: 'false', automaticTimezone: '', manualTimezone: 'Asia/Tokyo' };
  expect(getUserTimezoneProps({ timezone })).toEqual({ ...timezone, useAutomaticTimezone: false });
  expect(getUserTimezoneProps(undefined).useAutomaticTimezone).toBe(true);
  expect(['America/Argentina/Buenos_Aires', 'UTC', ''].map(getTimezoneRegion)).toEqual(['Buenos Aires', 'UTC', '']);
});

const past = '2001-01-01T00:00:00Z';

test('of a custom status only what is a text counts', () => {
  const props = { customStatus: '{"emoji":1,"text":"Away","duration":{},"expires_at":null}' };
  expect(getUserCustomStatus({ props })).toEqual({ text: 'Away' });
});

test.each([
  [undefined, true],
  ['not JSON', true],
  [{ emoji: 'house', duration: '', expires_at: past }, false],
  [{ emoji: 'house', duration: 'today', expires_at: past }, true],
  [JSON.stringify({ emoji: 'house', duration: 'today', expires_at: '2999-01-01T00:00:00+05:00' }), false],
])('the custom status %o has expired: %s', (customStatus, expired) => {
  expect(isCustomStatusExpired({ props: { customStatus } })).toBe(expired);
});

test('notification settings that were never stored', () => {
  const user = { username: 'ann', firstName: 'Ann', notifyProps: undefined };
  expect(getNotificationProps(user)).toMatchObject({ comments: 'any', first_name: 'true', mention_keys: 'ann,@ann' });
  expect(getNotificationProps()).toMatchObject({ first_name: 'false', mention_keys: '' });
  expect(getNotificationProps({ ...user, notifyProps: { push: 'all' } })).toEqual({ push: 'all' });
});

test.each([
  [false, true, 900, 0],
  [true, false, 900, 30],
  [true, false, Number.NaN, 30],
  [true, true, 0, 30],
  [true, true, 3600, 3600],
  [true, true, 77, 900],
])('e-mail %s, batching %s and %s seconds give %s', (enabled, batching, interval, result) => {
  expect(getEmailInterval(interval, { enableEmailNotification: enabled, enableEmailBatching: batching })).toBe(result);
});

test('leaving "out of office" is confirmed first', () => {
  const alert = vi.spyOn(Alert, 'alert').mockReturnValue();
  const update = vi.fn();
  confirmOutOfOfficeDisabled(getIntlShape('en'), 'dnd', update);
  const [title, question, buttons = []] = alert.mock.lastCall ?? [];
  expect(title).toBe('Disable "Out Of Office"?');
  expect(question).toBe('Would you like to switch your status to "Do Not Disturb" and disable Automatic Replies?');
  expect(buttons.map(({ text }) => text)).toEqual(['Cancel', 'OK']);
  buttons[1]?.onPress?.();
  expect(update).toHaveBeenCalledWith('dnd');
});
