import { beforeEach, expect, test, vi } from 'vitest';

const FILES = ['assets/home.js', 'assets/home.css'];
const texts: Record<string, string> = { '/assets/home.js': 'export{a as b};', '/assets/home.css': 'a{}' };
const load = vi.fn(async () => 'code');
const asked = vi.fn(async (address: string, _?: RequestInit) => new Response(texts[address]));

async function openPage(dataset: object) {
  vi.resetModules();
  vi.clearAllMocks();
  vi.stubGlobal('fetch', asked);
  vi.stubGlobal('document', { documentElement: { dataset }, querySelector: () => null });
  return import('./whole_code');
}
beforeEach(() => () => vi.unstubAllGlobals());

test.each([
  ['a foreign page', '<!doctype html><h1>Back soon</h1>'],
  ['half a script', 'export const half = {'],
])('%s never gets to run, and is asked for again past what the browser keeps', async (_, harmed) => {
  const { loadWhole } = await openPage({});
  asked.mockImplementationOnce(async () => new Response(harmed));
  await expect(Promise.all([loadWhole(load, FILES), loadWhole(load, FILES)])).resolves.toEqual(['code', 'code']);
  expect(asked.mock.calls.map(([address, options]) => `${address} ${options?.cache}`)).toEqual([
    '/assets/home.js default',
    '/assets/home.css default',
    '/assets/home.js reload',
  ]);

  for (const _ of ['default', 'reload']) asked.mockImplementationOnce(async () => new Response(harmed));
  load.mockClear();
  await expect(loadWhole(load, ['assets/channel.js'])).rejects.toThrow(TypeError);
  expect(load).not.toHaveBeenCalled();
});

test('a page from the device’s own copy loads its code at once, and looks only after a failure', async () => {
  const { loadWhole } = await openPage({ stored: '' });
  await loadWhole(load, FILES);
  expect(asked).not.toHaveBeenCalled();
  load.mockRejectedValueOnce(new TypeError('Failed to fetch'));
  await expect(loadWhole(load, FILES)).rejects.toThrow();
  await loadWhole(load, FILES);
  expect(asked).toHaveBeenCalledTimes(2);
});
