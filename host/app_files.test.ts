import { once } from 'node:events';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import http from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { AppFiles } from './app_files';

test('a proxy keeps the app’s code, but nothing that a stranger can get in its place', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'app-'));
  mkdirSync(join(folder, 'assets'));
  for (const name of ['index.html', 'assets/code.js']) writeFileSync(join(folder, name), '');
  const files = new AppFiles(folder);
  rmSync(folder, { recursive: true });
  const host = http.createServer((request, response) =>
    files.send(request, response, { path: request.url ?? '', origin: 'http://app.test' }),
  );
  await once(host.listen(0, '127.0.0.1'), 'listening');
  const { port } = host.address() as AddressInfo;
  const ruleFor = async (path: string, mode: string) => {
    const [answer] = await once(http.get({ port, path, headers: { 'sec-fetch-mode': mode } }), 'response');
    return answer.resume().headers['cache-control'];
  };
  expect(await ruleFor('/assets/code.js', 'no-cors')).toContain('immutable');
  expect(await ruleFor('/assets/code.js', 'navigate')).toBe('no-transform, no-cache');
  expect(await ruleFor('/assets/code_of_next_build.js', 'no-cors')).toBe('no-store');
  host.close().closeAllConnections();
});
