/*
 * Guards the sizes of the big seed and that its choices repeat.
 */
import { expect, test } from 'vitest';
import { seed } from './seed';

test('a big server has what its name promises, the same each time', { timeout: 30_000 }, () => {
  const store = seed('http://localhost', { big: true });
  const posts = [...store.channels.keys()].reduce((sum, id) => sum + store.posts.inChannel(id).length, 0);
  const sizes = [store.teams.size, store.channels.size, store.users.size, posts];
  expect(sizes).toEqual([20, 5000, 20_000, 100_000]);
  // First in the people table, hence first in the store.
  const [ann] = store.users.values();
  expect(ann && store.channelMembers.ofRight(ann.id).size).toBe(5000);
  // Holds only while the seeding makes the same choices on each run.
  expect([...store.channels.values()][4321]?.name).toBe('paint-gull-154');
});
