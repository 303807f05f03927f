import { expect, test } from 'vitest';
import { getNeededAtMentionedUsernames, hasSpecialMentions } from './mention';

test.each([
  ['@Alice and @here, @me, @known.', ['alice']],
  ['(@a.b-c_d... _@zoë) me@example.com @...', ['a.b-c_d', 'zoë']],
  ['会議は@annさん、@bob님 และ@cleoครับ', ['ann', 'bob', 'cleo']],
  ['no one', []],
])('the people mentioned in "%s"', (message, expected) => {
  expect([...getNeededAtMentionedUsernames(new Set(['known']), [{ message }], 'me')]).toEqual(expected);
});

test('attachments mention people too, whatever a server puts there', () => {
  const attachments = [{ pretext: '@bob', text: 5 }, null, { text: '@cleo' }];
  const posts = [
    { message: '', props: { attachments } },
    { message: '@bob', props: { attachments: 'none' } },
  ];
  expect([...getNeededAtMentionedUsernames(new Set(), posts)]).toEqual(['bob', 'cleo']);
});

test('each text is searched for a mention of the whole channel from its beginning', () => {
  expect(['hello @all', '@Here.', '@all.hands', 'me@all'].map(hasSpecialMentions)).toEqual([true, true, false, false]);
});
