import { X509Certificate } from 'node:crypto';
import { watchFile } from 'node:fs';
import type { SecureContextOptions } from 'node:tls';
import { report } from './report';
import { readCertificate } from './settings';

const LOOK_MS = 60_000;

/** Takes over a renewed certificate without a restart. While it and its key don't fit each other, the former pair holds. */
export function followCertificate(
  env: NodeJS.ProcessEnv,
  take: (tls: SecureContextOptions) => unknown,
  interval = LOOK_MS,
) {
  const { CERT = '', KEY = '' } = env;
  const readAnew = () => {
    try {
      const tls = readCertificate(env);
      if (tls) take(tls);
      warnOfEnd(env);
    } catch (error) {
      report('The former certificate holds', error);
    }
  };
  for (const file of [CERT, KEY]) watchFile(file, { interval, persistent: false }, readAnew);
  warnOfEnd(env);
}

function warnOfEnd(env: NodeJS.ProcessEnv) {
  const { validTo } = new X509Certificate(readCertificate(env)?.cert ?? '');
  if (Date.parse(validTo) < Date.now()) report(`CERT=${env.CERT}`, `it was valid until ${validTo}`);
}
