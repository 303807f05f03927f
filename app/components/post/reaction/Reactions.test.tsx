/*
 * Tests the chips under a post in a real browser: how reactions are grouped and ordered, who may
 * press what, and what is sent. Rows are built from short texts and drawn inside the frame of a
 * test server. The client's methods are replaced where a test presses a chip, so that requests can
 * be counted without a network.
 */
import { Text } from 'react-native';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { PostRow } from '@/components/post/post_row';
import { testPostRow } from '@/components/testing/test_post_row';
import { button, openTestPostScreens } from '@/components/testing/test_post_screens';
import { newPost } from '@/database/testing/test_database';
import { Reactions } from './Reactions';

/**
 * Takes the place of the sheet that a long press opens. It writes its props as text, by which a
 * test sees that the right emoji and post were passed.
 */
const Sheet = ({ initialEmoji, postId }: Record<string, string>) => (
  <Text>{`Who gave ${initialEmoji} to ${postId}`}</Text>
);
const { getServer, show } = openTestPostScreens({ Reactions: Sheet });

/** Creates a row with reactions, each of which is given as "user emoji". */
function row(given: string[], values: Partial<PostRow> = {}) {
  // "ann +1" becomes `{ userId: 'ann', emojiName: '+1' }`.
  const reactions = given
    .map((text) => text.split(' '))
    .map(([userId = '', emojiName = '']) => ({ userId, emojiName }));
  return (
    <Reactions location="Channel" row={testPostRow(newPost(getServer().database, 'p1'), { reactions, ...values })} />
  );
}

const labels = () =>
  page
    .getByRole('button')
    .elements()
    .map((chip) => chip.ariaLabel);

// `+1` and `thumbsup` are names of one emoji. Ann has used both and counts once, so with Bob the
// chip shows 2.
test('an emoji has one chip, which counts people and keeps its place; the fortieth leaves no room for more', async () => {
  const { frame } = getServer();
  const screen = await render(frame(row(['ann +1', 'ann eyes', 'me heart', 'ann thumbsup', 'bob thumbsup'])));
  expect(labels()).toEqual([':+1: 2', ':eyes: 1', ':heart: 1', 'Add Reaction']);
  await expect.element(page.getByRole('button', { pressed: true })).toHaveAccessibleName(':heart: 1');

  // The heart now comes before the thumb in the data, yet the thumb keeps its first place. The
  // eyes have lost their last reaction and go, and the new emoji is added at the end.
  await screen.rerender(frame(row(['bob tada', 'me heart', 'bob thumbsup'])));
  expect(labels()).toEqual([':+1: 1', ':heart: 1', ':tada: 1', 'Add Reaction']);

  // Forty different emojis reach the limit, so the last button is a chip and no longer "Add
  // Reaction".
  await screen.rerender(frame(row(Array.from({ length: 40 }, (_, index) => `ann own_${index}`))));
  expect(labels().at(-1)).toBe(':own_39: 1');
  await expect.element(button(':own_39: 1')).toHaveTextContent(':own_39:'); // nobody knows this emoji
});

test('a large emoji stays in its chip', async () => {
  document.documentElement.style.fontSize = '200%';
  onTestFinished(() => void document.documentElement.style.removeProperty('font-size'));
  await show(row(['ann heart']));
  const heart = page.getByText('❤️');
  await expect.element(heart).toBeVisible();
  // A range around the text measures the drawn glyph. The element's own box could be smaller than
  // what is drawn in it.
  const glyph = document.createRange();
  glyph.selectNodeContents(heart.element());
  const chip = button(':heart: 1').element();
  // An emoji is as high as it is wide.
  expect(chip.clientHeight).toBeGreaterThanOrEqual(glyph.getBoundingClientRect().width);
});

// Each case gives the values that differ from the usual row, and the requests expected from one
// press on another's emoji and one on the user's own.
test.each<[Partial<PostRow>, string[]]>([
  [{}, ['add eyes', 'remove heart']],
  [{ canAddReaction: false }, ['remove heart']],
  [{ canRemoveReaction: false }, ['add eyes']],
  [{ areReactionsDisabled: true }, []],
])('with %o presses send %o', async (values, expected) => {
  const { client } = getServer();
  const sent: string[] = [];
  const note = (verb: string) => async (_user: string, _post: string, name: string) => {
    sent.push(`${verb} ${name}`);
    return {} as never;
  };
  vi.spyOn(client, 'addReaction').mockImplementation(note('add'));
  vi.spyOn(client, 'removeReaction').mockImplementation(note('remove'));
  await show(row(['ann eyes', 'me heart'], values));
  await button(':eyes: 1').click();
  await button(':heart: 1').click();
  expect(labels().includes('Add Reaction')).toBe(expected.includes('add eyes'));
  // Held for 1000 ms, which is longer than the chip's 350 ms, this is a long press. It opens the
  // sheet even where reactions are disabled, and the check below shows that it sends nothing more.
  await button(':eyes: 1').click({ delay: 1000 });
  await expect.element(page.getByText('Who gave eyes to p1')).toBeVisible();
  expect(sent).toEqual(expected);
});

test('a double press reacts once', async () => {
  // This promise never settles, so the first request is still under way when the second press
  // comes.
  const addReaction = vi.spyOn(getServer().client, 'addReaction').mockReturnValue(new Promise(() => {}));
  await show(row(['ann eyes']));
  await button(':eyes: 1').dblClick();
  await expect.poll(() => addReaction.mock.calls).toHaveLength(1);
  expect(await getServer().database.get('Reaction').query().fetchCount()).toBe(1);
});
