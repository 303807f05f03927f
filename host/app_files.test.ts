import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { AppFiles } from './app_files';

const folder = mkdtempSync(join(tmpdir(), 'app-files-'));
writeFileSync(join(folder, 'index.html'), '<a href="">Retry</a>');
afterAll(() => rmSync(folder, { recursive: true }));

test.each([
  ['“Retry”', { 'sec-fetch-mode': 'navigate', 'sec-fetch-site': 'same-origin' }, '"cache"'],
  [
    'a reload',
    { 'sec-fetch-mode': 'navigate', 'sec-fetch-site': 'same-origin', 'cache-control': 'max-age=0' },
    undefined,
  ],
  ['a first visit', { 'sec-fetch-mode': 'navigate', 'sec-fetch-site': 'none' }, undefined],
  ['the service worker', { 'sec-fetch-mode': 'cors', 'sec-fetch-site': 'same-origin' }, undefined],
])('the browser forgets what it keeps of the app only after its “Retry”: %s', (_, headers, forgotten) => {
  const writeHead = vi.fn();
  const request = { method: 'GET', headers } as unknown as IncomingMessage;
  const response = { writeHead, end: vi.fn() } as unknown as ServerResponse;
  new AppFiles(folder).send(request, response, { path: '/', origin: 'http://app.test' });
  expect(writeHead.mock.lastCall?.[1]['clear-site-data']).toBe(forgotten);
});
