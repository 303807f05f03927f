/*
 * Runs the reactions sheet in a browser on a test database and checks its chips, names, users and
 * selection. Each test stores reactions first and then calls `open`, which saves the post and
 * shows the sheet. What is written after that has to reach the open sheet by its observers, so the
 * expectations poll.
 */
import { Text } from 'react-native';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { button, openTestPostScreens } from '@/components/testing/test_post_screens';
import { Screens } from '@/constants';
import { prepareAsDeleted } from '@/database/operator/post_deletion';
import { newPost, save } from '@/database/testing/test_database';
import { apiUser } from '@/database/testing/test_records';
import { showModalOverCurrentContext } from '@/navigation/navigation';
import { Reactions } from './Reactions';

/**
 * Takes the place of the real profile screen and prints the parameters it gets, so a test can see
 * which user and channel it was opened for.
 */
const UserProfile = ({ userId, channelId }: Record<string, string>) => (
  <Text>{`Profile of ${userId} in ${channelId}`}</Text>
);
const { getServer, show, react } = openTestPostScreens({ Reactions, UserProfile });

/**
 * Returns the post so that a test can delete it while the sheet is open.
 */
async function open(initialEmoji: string) {
  const { database } = getServer();
  const post = newPost(database, 'p1');
  await save(database, post);
  await show();
  await showModalOverCurrentContext(Screens.REACTIONS, {
    passProps: { initialEmoji, location: 'Channel', postId: 'p1' },
  });
  return post;
}

/**
 * One string holds the labels in document order, so a single comparison covers the order and the
 * counts.
 */
const chips = () =>
  page
    .getByRole('tab')
    .elements()
    .map((chip) => chip.ariaLabel)
    .join(', ');
const selected = page.getByRole('tab', { selected: true });

// Ann's `thumbsup` and `+1` are aliases, so they make one chip that counts her once. The times 1,
// 2, 3 and 4 put `own_emoji` first and `heart` last, although `heart` was stored first.
test('it lists who reacted under an emoji’s names, fetches those it doesn’t know, and leads to their profiles', async () => {
  vi.spyOn(getServer().client, 'getProfilesByIds').mockResolvedValue([apiUser('bob')]);
  await react('me', 'heart', 4);
  await react('ann', 'thumbsup', 2);
  await react('ann', '+1', 3);
  await react('ann', 'own_emoji', 1);
  await open('own_emoji');
  await expect.poll(chips).toBe(':own_emoji: 1, :+1: 1, :heart: 1');

  await page.getByRole('tab', { name: ':+1:' }).click();
  await expect.element(page.getByText(':+1: :thumbsup:')).toBeVisible();
  await react('bob', '+1', 5);
  await button('bob').click();
  await expect.element(page.getByText('Profile of bob in c1')).toBeVisible();
});

// `heart` is selected at index 1. When it goes, one group is left, and `Math.min(1, 0)` selects
// `eyes` at index 0.
test('the selection stays inside the chips that are left, and a deleted post has none', async () => {
  await react('ann', 'eyes');
  const last = await react('ann', 'heart', 2);
  const post = await open('heart');
  await expect.element(selected).toHaveAccessibleName(':heart: 1');
  await save(last.database, last.prepareDestroyPermanently());
  await expect.element(selected).toHaveAccessibleName(':eyes: 1');
  await save(post.database, prepareAsDeleted(post));
  await expect.poll(chips).toBe('');
});

// Ten chips of at least 50 with gaps of 12 need 608 or more, which is wider than a phone. `fire`
// is the ninth, so it comes into view only by scrolling.
test('of many chips the selected one is in view', async () => {
  const names = ['eyes', 'heart', 'smile', 'wink', 'cry', 'rage', 'mask', 'tada', 'fire', 'star'];
  for (const [index, name] of names.entries()) await react('ann', name, index);
  await open('fire');
  await expect.element(selected).toBeInViewport({ ratio: 0.9 });
});
