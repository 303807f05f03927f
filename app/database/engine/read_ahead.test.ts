/*
 * Plays three starts of the app one after the other over one engine and one stub of
 * `localStorage`. Each start notes its reads when its screens are seen, and the next sends them
 * ahead, so a start has to be ended before the following one begins.
 */
import { showWhole, whenSeen } from '@platform/navigation/whole_view';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { openDatabase } from '@/database/objects/open';
import { engine, newChannel, options, save } from '@/database/testing/test_database';
import { readAhead } from './read_ahead';

const notes = new Map<string, string>();

beforeAll(() => {
  const storage = {
    getItem: (key: string) => notes.get(key) ?? null,
    removeItem: (key: string) => notes.delete(key),
    setItem: (key: string, text: string) => notes.set(key, text),
  };
  vi.stubGlobal('localStorage', storage);
});
afterAll(() => {
  vi.unstubAllGlobals();
});

/** Opens the database as a page does at its start. `end` lets the screens be seen. */
async function start() {
  let showScreens = () => {};
  const opening = new Promise<void>((resolve) => {
    showScreens = resolve;
  });
  void showWhole(opening);
  const database = await openDatabase({ ...options, engine: readAhead(engine) });
  const readNames = async () => (await database.get('Channel').query().fetchValues('display_name')).map(Object.values);
  const end = () => {
    showScreens();
    return whenSeen();
  };
  return { database, readNames, end };
}

test('a start has at once what the last one has read, and sees what is written', async () => {
  const first = await start();
  await save(first.database, newChannel(first.database, 'a', { displayName: 'Boats' }));
  // Both reads go to the engine, as no note exists yet, and both are noted.
  expect([await first.readNames(), await first.readNames()]).toEqual([[['Boats']], [['Boats']]]);
  await first.end();

  const calls = vi.spyOn(engine, 'call');
  const second = await start();
  expect(await second.readNames()).toEqual([['Boats']]);
  // No `select` is sent: the names came with `readAll`.
  expect(calls.mock.calls.map(([method]) => method)).toEqual(['open', 'readAll']);
  await save(second.database, newChannel(second.database, 'b', { displayName: 'Tides' }));
  // The save has dropped the second noted answer, or this would still show Boats alone.
  expect(await second.readNames()).toEqual([['Boats'], ['Tides']]);
  await second.end();

  const unknown = ['select', 'select 1 from NoSuchTable', []]; // another version may have read from other tables
  for (const [key, text] of notes) notes.set(key, JSON.stringify([...JSON.parse(text), unknown]));
  const third = await start();
  // Even if the failed read spoils the answers sent with it, the names arrive, since a rejected
  // answer is asked for anew.
  expect(await third.readNames()).toHaveLength(2);
  await third.database.delete();
  await third.end();
  // Deleting removes the note, and the end that follows must not write it again.
  expect(notes.size).toBe(0);
});
