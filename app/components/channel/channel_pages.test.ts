import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { apiChannel } from '@/database/testing/test_records';
import type { ApiChannel } from '@/types/channel';
import { ChannelPages } from './channel_pages';

const fetchPage = vi.fn<(page: number) => Promise<ApiChannel[] | undefined>>();
let pages: ChannelPages;
let leave: () => void;

beforeEach(() => {
  pages = new ChannelPages(fetchPage, ({ id }) => !id.startsWith('mine'));
  leave = pages.subscribe(() => {});
});
afterEach(() => {
  leave();
  fetchPage.mockReset();
});

const answer = (...answers: (string | undefined)[]) => {
  for (const ids of answers) {
    fetchPage.mockResolvedValueOnce(ids?.split(' ').flatMap((id) => (id ? apiChannel(id) : [])));
  }
};
const shown = () => [...pages.getState().channels.map(({ id }) => id), pages.getState().status].join(' ');
const asked = () => fetchPage.mock.calls.map(([page]) => page);

test('pages come one at a time, on and on until one has something new', async () => {
  answer('a b', 'mine1 mine2', 'b', 'b c', '');
  await Promise.all([pages.loadMore(), pages.loadMore()]);
  expect(shown()).toBe('a b idle');
  await pages.loadMore();
  expect(shown()).toBe('a b c idle');
  await pages.loadMore();
  await pages.loadMore();
  expect(shown()).toBe('a b c complete');
  expect(asked()).toEqual([0, 1, 2, 3, 4]);
});

test('after a failure the same page is asked for again, but only on request', async () => {
  answer('a', undefined, 'b');
  await pages.loadMore();
  await pages.loadMore();
  await pages.loadMore();
  expect(shown()).toBe('a failed');
  await pages.retry();
  expect(shown()).toBe('a b idle');
  expect(asked()).toEqual([0, 1, 1]);
});

test('no more is fetched once nobody looks', async () => {
  answer('mine', 'a');
  const loading = pages.loadMore();
  leave();
  await loading;
  expect(asked()).toEqual([0]);
});
