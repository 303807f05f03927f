/*
 * Feeds `fetchOpenGraph` prepared responses through a stubbed global `fetch` and checks what it
 * reads from them. Each test queues its answer before it fetches, and the stub is set anew around
 * each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { fetchOpenGraph } from './open_graph';

const relay = vi.fn<typeof fetch>();
beforeEach(() => void vi.stubGlobal('fetch', relay));
afterEach(() => void vi.unstubAllGlobals());

/**
 * Queues one response for the next fetch. Headers given here replace the defaults, which describe
 * an HTML page without redirects.
 */
function answer(body: BodyInit, headers: Record<string, string> = {}, status = 200) {
  const ofPage = { 'content-type': 'text/html', 'relay-redirects': '[]' };
  relay.mockResolvedValueOnce(new Response(body, { status, headers: { ...ofPage, ...headers } }));
}

test('a page tells title, picture, address and icon', async () => {
  // The `javascript:` address is refused, so the link falls back to the last redirect. The icon
  // resolves against "/base/", and the picture takes over https.
  answer(
    `<title>Plain</title><base href="/base/"><link rel="shortcut ICON" href="icon.png">
     <meta property="og:title" content=" Ann &amp; Bob "><meta property="og:image" content="//b.example/a.png">
     <meta property="og:url" content="javascript:alert(1)">`,
    { 'relay-redirects': '["https://a.example/end"]' },
  );
  expect(await fetchOpenGraph('https://a.example', { withIcon: true })).toEqual({
    title: 'Ann & Bob',
    imageURL: 'https://b.example/a.png',
    link: 'https://a.example/end',
    favIcon: 'https://a.example/base/icon.png',
  });
});

test('what a page lacks is missing, and its letters are read by its own character set', async () => {
  // Each character becomes one byte. The byte E9 is "é" in windows-1252 but invalid here as UTF-8,
  // so the title proves that the page's own label is used. The icon is left out as nobody asked
  // for it.
  answer(
    new Uint8Array(
      [...'<meta charset=windows-1252><title>Caf\xe9</title><link rel=icon href=a>'].map((c) => c.charCodeAt(0)),
    ),
  );
  expect(await fetchOpenGraph('https://a.example/b')).toEqual({ title: 'Café', link: 'https://a.example/b' });
});

test.each([
  ['an error page', () => answer('<title>Gone</title>', {}, 404)],
  ['a picture', () => answer('…', { 'content-type': 'image/png' })],
  ['no answer', () => answer('', { 'relay-error': 'dns unknown' })],
])('%s gives an error', async (_name, respond) => {
  respond();
  expect(await fetchOpenGraph('https://a.example')).toEqual({ error: expect.any(Error) });
});

test('an endless page is read as far as it matters', async () => {
  const cancel = vi.fn();
  // Each chunk has 65,536 bytes, so eight reach the limit of 512 KiB. The stream never closes by
  // itself.
  const line = new TextEncoder().encode('<title>Endless</title>'.padEnd(65_536));
  answer(new ReadableStream({ pull: (stream) => stream.enqueue(line), cancel }));
  expect((await fetchOpenGraph('https://a.example')).title).toBe('Endless');
  expect(cancel).toHaveBeenCalled();
});
