/*
 * Draws one post of each kind below the other and compares the result with a stored picture, for
 * every theme at the width of a phone and of a tablet, and once with large text. The table of
 * exhibits feeds everything: its entries become records in a test database, and these become the
 * posts on screen. Server and records are made once and shared by all runs, so a run must not
 * change them. Only theme, width and text size differ between runs.
 */
import * as TEXTS from '@server/seed/showroom_texts';
import { View } from 'react-native';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { cdp, page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Post } from '@/components/post/PostView';
import { openTestServer } from '@/components/testing/test_server';
import { Preferences } from '@/constants';
import type { PostModel } from '@/database/models/post';
import { newChannel, newPost, newRecord, save } from '@/database/testing/test_database';
import { ExtraKeyboardProvider } from '@/hooks/extra_keyboard';
import { drawPortrait, findChangedParts, holdStill, makeRoom } from '@/screens/testing/test_pictures';

const PHONE = 390;
const TABLET = 1024;
const { EMPHASIS, MENTIONS, LINKS, HEADINGS, LISTS, QUOTE, CODE, FORMULAS, SMALL_TABLE, BIG_TABLE } = TEXTS;
const texts = { EMPHASIS, MENTIONS, LINKS, HEADINGS, LISTS, QUOTE, CODE, FORMULAS, SMALL_TABLE, BIG_TABLE };

/**
 * The keys become the IDs of the posts, and the reactions below rely on `urgent`. As all exhibits
 * share one picture, a new entry changes every stored picture.
 */
const exhibits: Record<string, Parameters<typeof newPost>[2]> = {
  ...Object.fromEntries(Object.entries(texts).map(([name, message]) => [name, { message }])),
  jumbo: { message: ':tada: ⛵' },
  note: { type: 'system_channel_deleted' },
  cards: {
    metadata: { embeds: [{ type: 'message_attachment' }] },
    props: { from_webhook: 'true', attachments: [TEXTS.WEATHER_CARD, TEXTS.CONTROLS_CARD] },
  },
  marked: { message: 'Edited and pinned', editAt: 1, isPinned: true },
  urgent: { message: 'Urgent', metadata: { priority: { priority: 'urgent', requested_ack: true } } },
  failed: { message: 'Not sent', props: { failed: true } },
};

let server: Awaited<ReturnType<typeof openTestServer>>;
let posts: PostModel[];

beforeAll(async () => {
  holdStill();
  server = await openTestServer();
  const portrait = drawPortrait();
  // Whatever path is asked for, the answer is the same drawn portrait, so the pictures depend on
  // no image from a server.
  server.client.getAbsoluteUrl = () => portrait;
  const on = ['EnableLatex', 'EnableInlineLatex', 'PostPriority', 'PostAcknowledgements'];
  await server.setConfig(Object.fromEntries(on.map((key) => [key, 'true'])));
  const { database } = server;
  // With a fixed zone, times don't follow the clock settings of the machine that runs the test.
  const timezone = { useAutomaticTimezone: 'false', manualTimezone: 'Asia/Tokyo' };
  // The values of an exhibit come after `userId`, so an entry could name another author than ann.
  posts = Object.entries(exhibits).map(([id, values]) => newPost(database, id, { userId: 'ann', ...values }));
  await save(
    database,
    ...posts,
    ...['me', 'ann'].map((id) => newRecord(database, 'User', { id, username: id, status: 'online', timezone })),
    ...['me', 'ann'].map((userId) =>
      newRecord(database, 'Reaction', { id: userId, userId, postId: 'urgent', emojiName: '+1' }),
    ),
    newChannel(database, 'c1', { type: 'O', teamId: 't1' }),
  );
});
afterEach(async () => {
  // The reset stands here rather than at the end of the test, so that it also happens after a
  // failure. The empty string removes the inline size, and 200% can't leak into the next run.
  document.documentElement.style.fontSize = '';
  await cdp().send('Emulation.clearDeviceMetricsOverride');
  await page.viewport(PHONE, 844);
});
afterAll(() => server.close());

/** To renew a picture on purpose, delete it and run the test twice: the first run fails and writes the new picture. */
test.each([
  ...Object.entries(Preferences.THEMES).flatMap(([name, theme]) => [
    { name: `posts_${name}_phone`, theme, width: PHONE, textSize: '' },
    { name: `posts_${name}_tablet`, theme, width: TABLET, textSize: '' },
  ]),
  { name: 'posts_large_text', theme: Preferences.THEMES.denim, width: PHONE, textSize: '200%' },
])(
  'posts look as in the picture $name',
  async ({ name, theme, width, textSize }) => {
    document.documentElement.style.fontSize = textSize;
    await makeRoom(width, 10_000);
    const screen = await render(
      server.frame(
        <ExtraKeyboardProvider>
          <View style={{ backgroundColor: theme.centerChannelBg }} testID="posts">
            {posts.map((post) => (
              <Post key={post.id} post={post} location="Channel" testID="post" />
            ))}
          </View>
        </ExtraKeyboardProvider>,
        theme,
      ),
    );
    // The picture may be taken only when everything is drawn. First there must be one article for
    // each exhibit; then the word "function" must be the whole text of some element, which plain
    // code running on in one piece doesn't fulfil. Both waits fit into the 60 seconds of the test.
    await expect.poll(() => screen.getByRole('article').elements(), { timeout: 20_000 }).toHaveLength(posts.length);
    await expect.element(screen.getByText('function', { exact: true }).first(), { timeout: 20_000 }).toBeVisible();
    // An empty list means that no part differs.
    expect(await findChangedParts(name, screen.getByTestId('posts').element())).toEqual([]);
  },
  60_000,
);
