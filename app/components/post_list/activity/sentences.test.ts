import { expect, test } from 'vitest';
import { PostTypes } from '@/constants/post';
import { loadTranslation } from '@/i18n/catalogues';
import { getIntlShape } from '@/i18n/messages';
import { chooseSentences, textOf } from './sentences';

test.each([
  ['en', ['You', '@ann'], 'You and @ann **joined the channel**.'],
  ['fr', ['@ann', '@bob'], '@ann et @bob ont **rejoint le canal**.'],
  ['fr', ['Vous', '@ann'], 'Vous et @ann avez **rejoint le canal**.'],
  ['fr', ['Vous', '@ann', '@bob'], 'Vous, @ann et @bob avez **rejoint le canal**.'],
  ['fr', ['Vous'], 'Vous avez **rejoint le canal**.'],
])('in %s the verb fits %j', async (locale, names, text) => {
  await loadTranslation(locale);
  const namesReader = !names[0]?.startsWith('@');
  const sentence = { key: '', postType: PostTypes.JOIN_CHANNEL, names, namesReader, actor: '' };
  expect(textOf(sentence, getIntlShape(locale))).toBe(text);
});

test('removals are one sentence, and who was added again afterwards stands below it', () => {
  const { ADD_TO_CHANNEL, REMOVE_FROM_CHANNEL } = PostTypes;
  const sentences = chooseSentences(
    [
      { postType: ADD_TO_CHANNEL, userIds: ['ann'], actorId: 'eve' },
      { postType: REMOVE_FROM_CHANNEL, userIds: ['ann'], actorId: 'eve' },
      { postType: REMOVE_FROM_CHANNEL, userIds: ['bob'], actorId: 'dan' },
      { postType: ADD_TO_CHANNEL, userIds: ['ann'], actorId: 'eve' },
    ],
    { intl: getIntlShape('en'), users: new Map(), currentUserId: '', currentUsername: '', showJoinLeave: true },
  );
  expect(sentences.map(({ postType, names }) => [postType, names.length])).toEqual([
    [ADD_TO_CHANNEL, 1],
    [REMOVE_FROM_CHANNEL, 2],
    [ADD_TO_CHANNEL, 1],
  ]);
  expect(new Set(sentences.map(({ key }) => key)).size).toBe(3);
});
