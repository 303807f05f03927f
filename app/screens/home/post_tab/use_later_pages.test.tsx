import { afterEach, beforeEach, expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { openTestServer } from '@/components/testing/test_server';
import type { PostModel } from '@/database/models/post';
import { type FetchPage, useLaterPages } from './use_later_pages';

let server: Awaited<ReturnType<typeof openTestServer>>;
beforeEach(async () => {
  server = await openTestServer();
});
afterEach(() => server.close());

test.each([
  { title: 'two of the first page have been taken out', ids: ['3', '5'], loads: 0 },
  {
    title: 'so many have been taken out that two pages moved',
    ids: Array.from({ length: 61 }, (_, id) => `${id}`),
    loads: 1,
  },
  { title: 'one is taken out while a page is on its way', ids: ['3'], during: 2 },
  { title: 'one is taken out while the last page is on its way', ids: ['3'], during: 3 },
  { title: 'one was deleted, and stays listed as such', ids: ['3'], loads: 1, staysListed: true },
])('a list is read to its end though $title', async ({ ids, loads, during, staysListed }) => {
  let atServer = Array.from({ length: 190 }, (_, id) => ({ id: `${id}`, deleteAt: 0 }) as PostModel);
  let listed = atServer.slice(0, 60);
  const first = listed.map(({ id }) => id);

  function takeOut() {
    const left = atServer.filter(({ id }) => ids.includes(id));
    atServer = atServer.filter((post) => !left.includes(post));
    if (staysListed) for (const post of left) post.deleteAt = 1;
    else listed = listed.filter((post) => !left.includes(post));
  }
  const fetchPage: FetchPage = async (_, page) => {
    if (page === during) takeOut();
    const posts = atServer.slice(page * 60, (page + 1) * 60);
    listed = [...new Set([...listed, ...posts])];
    return { order: posts.map(({ id }) => id) };
  };

  const { act, rerender, result } = await renderHook(
    (props) => useLaterPages(props?.listed ?? [], { first, fetchPage }),
    { initialProps: { listed }, wrapper: ({ children }) => server.frame(children) },
  );
  for (let times = 0; times < 9; times++) {
    if (times === loads) takeOut();
    await rerender({ listed });
    if (times === loads) expect(result.current.hasMore).toBe(true);
    await act(() => result.current.load());
  }
  expect(atServer.filter((post) => !listed.includes(post))).toEqual([]);
  expect(result.current.hasMore).toBe(false);
});
