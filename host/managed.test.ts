import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import http from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { sendManaged } from './managed';

const folder = mkdtempSync(join(tmpdir(), 'managed-'));
const file = join(folder, 'managed.json');
const defaults = { serverUrl: 'http://demo.test', serverName: 'Demo' };
const server = http.createServer((_, response) => void sendManaged(response, { file, defaults }));

beforeAll(() => new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve)));
afterAll(() => {
  server.close().closeAllConnections();
  rmSync(folder, { recursive: true });
});

test.each([
  ['{"inAppPinCode": true, "serverName": "Acme"}', 200, { ...defaults, serverName: 'Acme', inAppPinCode: 'true' }],
  ['{"inAppPinCode": tru', 500, undefined],
])('the file %s gives %i', async (content, status, settled) => {
  writeFileSync(file, content);
  const answer = await fetch(`http://127.0.0.1:${(server.address() as AddressInfo).port}`);
  expect(answer.status).toBe(status);
  if (settled) expect(await answer.json()).toEqual(settled);
});
