import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import http from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { Managed } from './managed';

const folder = mkdtempSync(join(tmpdir(), 'managed-'));
const file = join(folder, 'managed.json');
const defaults = { serverUrl: 'http://demo.test', serverName: 'Demo' };
const servers: http.Server[] = [];

afterAll(() => {
  for (const server of servers) server.close().closeAllConnections();
  rmSync(folder, { recursive: true });
});

test('what the file says holds until it says something else that is right', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  writeFileSync(file, '{"inAppPinCode": true, "serverName": "Acme"}');
  const read = await startServer(new Managed({ file, defaults }));
  const settled = { ...defaults, serverName: 'Acme', inAppPinCode: 'true' };
  expect(await read()).toEqual(settled);
  writeFileSync(file, '{"inAppPinCode": tru');
  expect(await read()).toEqual(settled);
  expect(console.error).toHaveBeenCalledWith(expect.stringContaining(file));
  writeFileSync(file, '{}');
  expect(await read()).toEqual(defaults);
});

test.each(['{"inAppPinCode": tru', '[]', '{"inAppPincode": true}', '{"inAppPinCode": "yes"}', '{"timeout": "5 s"}'])(
  'the host does not start with %s',
  (content) => {
    writeFileSync(file, content);
    expect(() => new Managed({ file })).toThrow(`MANAGED=${file}`);
  },
);

async function startServer(managed: Managed) {
  const server = http.createServer((_, response) => managed.send(response));
  servers.push(server);
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  return async () => {
    const answer = await fetch(`http://127.0.0.1:${(server.address() as AddressInfo).port}`);
    return answer.headers.has('managed-settings') && answer.json(); // without the header, apps don't take it
  };
}
