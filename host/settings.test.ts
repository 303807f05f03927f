import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { readSettings } from './settings';

const DATA = mkdtempSync(join(tmpdir(), 'settings-'));
const file = join(DATA, 'file');
writeFileSync(file, 'neither a certificate nor a folder');
afterAll(() => rmSync(DATA, { recursive: true }));

const ORIGIN = 'https://chat.example.com';
const SERVERS = 'https://a.example.com';
const read = (env: NodeJS.ProcessEnv) => readSettings({ DATA, ...env });

test('is open to others only with an origin', () => {
  for (const LISTEN of ['0.0.0.0', '::', '192.0.2.1']) expect(() => read({ LISTEN })).toThrow('ORIGIN');
  expect(read({ LISTEN: '::1' }).anyPublic).toBe(true);
  expect(read({ LISTEN: '0.0.0.0', ORIGIN, SERVERS }).anyPublic).toBe(false);
});

test.each<[string, NodeJS.ProcessEnv]>([
  ['PORT=http', { PORT: 'http' }],
  ['PORT=99999', { PORT: '99999' }],
  ['PORT=', { PORT: '' }],
  ['LISTEN=', { LISTEN: '', ORIGIN, SERVERS }],
  ['ORIGIN=app.company.test', { ORIGIN: 'app.company.test', SERVERS }],
  ['ORIGIN=htps://app.company.test', { ORIGIN: 'htps://app.company.test', SERVERS }],
  ['ORIGIN=https://company.test/chat', { ORIGIN: `${ORIGIN}/ https://company.test/chat`, SERVERS }],
  ['SERVERS', { ORIGIN }],
  ['SERVERS=chat.company.test:8065', { SERVERS: `${SERVERS}, chat.company.test:8065` }],
  ['SERVERS=https://a.test;https://b.test', { SERVERS: 'https://a.test;https://b.test' }],
  ['TRUSTED_PROXIES=nginx', { TRUSTED_PROXIES: '127.0.0.1 nginx' }],
  ['SERVERS=https://*.company.test', { SERVERS: 'https://*.company.test' }],
  ['PUSH_SERVICES=push', { PUSH_SERVICES: 'push' }],
  ['KEY', { CERT: file }],
  ['CERT', { KEY: file }],
  [`CERT=${file}`, { CERT: file, KEY: file }],
  ['CERT=missing.crt', { CERT: 'missing.crt', KEY: file }],
  [`DATA=${file}`, { DATA: file }],
])('the host does not start with a wrong setting, and names it: %s', (named, env) => {
  expect(() => read(env)).toThrow(named);
});
