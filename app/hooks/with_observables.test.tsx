import { useRef } from 'react';
import { Text } from 'react-native';
import { BehaviorSubject, Subject } from 'rxjs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import type { Database } from '@/database/objects/database';
import { openTestDatabase } from '@/database/testing/test_database';
import { setLogSink } from '@/utils/log';
import { DatabaseProvider } from './database_context';
import { withObservables } from './with_observables';

let database: Database;
const log = vi.fn();

beforeEach(async () => {
  database = await openTestDatabase();
  setLogSink(log);
});
afterEach(async () => {
  await database.delete();
  setLogSink();
  log.mockClear();
});

/** Draws the channel's name and topic, and how often it was drawn. */
function Channel({ channelId, name, topic }: { channelId: string; name: { text: string }; topic: string }) {
  const drawn = useRef(0);
  drawn.current++;
  return <Text>{[channelId, name.text, topic, drawn.current].join(' ')}</Text>;
}

async function draw() {
  const names = { a: new Subject<{ text: string }>(), b: new Subject<{ text: string }>() };
  const topic = new BehaviorSubject('-');
  const Observing = withObservables(['channelId'], ({ channelId }: { channelId: 'a' | 'b' }) => ({
    name: names[channelId],
    topic,
  }))(Channel);
  const of = (channelId: 'a' | 'b') => (
    <DatabaseProvider database={database}>
      <Observing channelId={channelId} />
    </DatabaseProvider>
  );
  const { container, rerender } = await render(of('a'));
  return { names, topic, text: () => container.textContent, show: (channelId: 'a' | 'b') => rerender(of(channelId)) };
}

const frame = () => new Promise((resolve) => requestAnimationFrame(resolve));

test('nothing shows until all is there; then a frame brings what came since, also when a record is the same', async () => {
  const { names, topic, text } = await draw();
  topic.next('none');
  expect(text()).toBe('');
  const record = { text: 'Town' };
  names.a.next(record);
  await expect.poll(text).toBe('a Town none 1');

  record.text = 'City';
  names.a.next(record);
  topic.next('news');
  await Promise.resolve();
  topic.next('sports');
  expect(text()).toBe('a Town none 1');
  await frame();
  expect(text()).toBe('a City sports 2');
});

test('for other props, what was there stays until their values are', async () => {
  const { names, text, show } = await draw();
  names.a.next({ text: 'Town' });
  await expect.poll(text).toBe('a Town - 1');
  await show('b');
  names.a.next({ text: 'late' });
  await frame();
  expect(text()).toMatch('a Town -');
  names.b.next({ text: 'Help' });
  await expect.poll(text).toMatch('b Help -');
});

test('a query that fails is logged, but not when the database is gone', async () => {
  const { names, text, topic } = await draw();
  names.a.next({ text: 'Town' });
  topic.error(new Error('no such table'));
  expect(log).toHaveBeenCalledWith('error', expect.stringContaining('no such table'));
  await database.close();
  names.a.error(new Error('closed'));
  expect(log).toHaveBeenCalledOnce();
  expect(text()).toMatch('a Town -');
});
