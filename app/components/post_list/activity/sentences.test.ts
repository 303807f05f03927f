import { expect, test } from 'vitest';
import { PostTypes } from '@/constants/post';
import { loadTranslation } from '@/i18n/catalogues';
import { getIntlShape } from '@/i18n/messages';
import { textOf } from './sentences';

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
