import { once } from 'node:events';
import { mkdtempSync, rmSync, unwatchFile, writeFileSync } from 'node:fs';
import http2 from 'node:http2';
import https from 'node:https';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { connect } from 'node:tls';
import { expect, onTestFinished, test, vi } from 'vitest';
import { followCertificate } from './certificate';
import { Host } from './host';
import { readCertificate } from './settings';

/** Made for this test, and valid for a hundred years. */
const PAIRS = {
  one: {
    cert: `-----BEGIN CERTIFICATE-----
MIIBczCCARmgAwIBAgIUdErxYEK3qmfVzf0F9v5fO56H8uMwCgYIKoZIzj0EAwIw
DjEMMAoGA1UEAwwDb25lMCAXDTI2MTIyOTA3MjI1NFoYDzIxMjYxMjA1MDcyMjU0
WjAOMQwwCgYDVQQDDANvbmUwWTATBgcqhkjOPQIBBggqhkjOPQMBBwNCAARDZtGw
JokK1p3hk4EBoA1RJCKYfYFPf3svsQETHkUEMculuCMTRogvQffyvfiKCV7+6o/A
IHtRLvCA7CfdjDpPo1MwUTAdBgNVHQ4EFgQU5EPkgJNxZRsGFbaXtV2R6JGfvssw
HwYDVR0jBBgwFoAU5EPkgJNxZRsGFbaXtV2R6JGfvsswDwYDVR0TAQH/BAUwAwEB
/zAKBggqhkjOPQQDAgNIADBFAiEAr+5w9zrzDAm0jmJwPiwTNo4B1Wj8bycNehaR
FbEP4poCIBJb6laFJxfx/gfN/3eWwn5ROv8VXd04lRDjreB/5qt+
-----END CERTIFICATE-----
`,
    key: `-----BEGIN PRIVATE KEY-----
MIGHAgEAMBMGByqGSM49AgEGCCqGSM49AwEHBG0wawIBAQQgFh+7zlTA3rTrzT13
ss6Bt40hIoT5GNoYAbImB/TRleahRANCAARDZtGwJokK1p3hk4EBoA1RJCKYfYFP
f3svsQETHkUEMculuCMTRogvQffyvfiKCV7+6o/AIHtRLvCA7CfdjDpP
-----END PRIVATE KEY-----
`,
  },
  two: {
    cert: `-----BEGIN CERTIFICATE-----
MIIBczCCARmgAwIBAgIUUnWFTGKiSyp4V+Qt1WZwuLRLagEwCgYIKoZIzj0EAwIw
DjEMMAoGA1UEAwwDdHdvMCAXDTI2MTIyOTA3MjI1NFoYDzIxMjYxMjA1MDcyMjU0
WjAOMQwwCgYDVQQDDAN0d28wWTATBgcqhkjOPQIBBggqhkjOPQMBBwNCAASVtl0K
sj9W7e3o2tx2gCPE+qxW+L6736EyrFWS9Ni2I71lVSJLw6xLi9LNz7b6VkuU0iLT
wU30DiQIE4Ed8Hn4o1MwUTAdBgNVHQ4EFgQUHbX6dd7OaQvHPGDo2yYmfF+h2mUw
HwYDVR0jBBgwFoAUHbX6dd7OaQvHPGDo2yYmfF+h2mUwDwYDVR0TAQH/BAUwAwEB
/zAKBggqhkjOPQQDAgNIADBFAiBY2MuxQkDd4QZM44WDfYgc9akPAelg1dPSnohe
p6uV+AIhALhK5IwItP+K+tWocuoFRgBdnqxp2TThB3uM+zTWR31N
-----END CERTIFICATE-----
`,
    key: `-----BEGIN PRIVATE KEY-----
MIGHAgEAMBMGByqGSM49AgEGCCqGSM49AwEHBG0wawIBAQQgZfAKWnfsyJrtbwdW
FTFviPVI2MVm3RhnrUx+D4WMVqWhRANCAASVtl0Ksj9W7e3o2tx2gCPE+qxW+L67
36EyrFWS9Ni2I71lVSJLw6xLi9LNz7b6VkuU0iLTwU30DiQIE4Ed8Hn4
-----END PRIVATE KEY-----
`,
  },
};

test('over HTTPS an upload may take long, and one connection has only so many requests under way', async () => {
  const tls = { cert: Buffer.from(PAIRS.one.cert), key: Buffer.from(PAIRS.one.key) };
  const server = new Host({ origins: [], servers: [], anyPublic: false, tls }).createServer().listen(0, '127.0.0.1');
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  const connection = http2.connect(`https://127.0.0.1:${port}`, { rejectUnauthorized: false });
  const [{ maxConcurrentStreams }] = await once(connection, 'remoteSettings');
  connection.close();
  server.close();
  expect([server.requestTimeout, maxConcurrentStreams]).toEqual([0, 100]);
});

test('a renewed certificate holds without a restart, as soon as its key is there too', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const folder = mkdtempSync(join(tmpdir(), 'certificates-'));
  const env = { CERT: join(folder, 'crt'), KEY: join(folder, 'key') };
  writeFileSync(env.CERT, PAIRS.one.cert);
  writeFileSync(env.KEY, PAIRS.one.key);
  const server = https.createServer(readCertificate(env) ?? {});
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  onTestFinished(() => {
    server.close();
    for (const file of Object.values(env)) unwatchFile(file);
    rmSync(folder, { recursive: true });
  });
  followCertificate(env, (tls) => server.setSecureContext(tls), 20);
  const { port } = server.address() as AddressInfo;
  const name = () =>
    new Promise<string>((resolve, reject) => {
      const socket = connect({ port, host: '127.0.0.1', rejectUnauthorized: false }, () => {
        resolve(String(socket.getPeerCertificate().subject.CN));
        socket.destroy();
      }).on('error', reject);
    });

  expect(await name()).toBe('one');
  writeFileSync(env.CERT, PAIRS.two.cert);
  await expect.poll(() => log.mock.calls.flat().join()).toContain('The former certificate holds');
  expect(await name()).toBe('one');
  writeFileSync(env.KEY, PAIRS.two.key);
  await expect.poll(name).toBe('two');
});
