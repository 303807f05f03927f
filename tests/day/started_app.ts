import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished } from 'vitest';
import { freePort } from '../hosted_app';

/** What `npm start` starts, on free ports and until the test ends. Everybody's password is "secret". */
export async function startApp() {
  const [PORT, CHAT_PORT] = [String(await freePort()), String(await freePort())];
  const DATA = await mkdtemp(join(tmpdir(), 'day-'));
  const { PATH, HOME } = process.env; // without the runner's own, which would change the build
  const env = { PATH, HOME, PORT, CHAT_PORT, DATA, DEMO_PASSWORD: 'secret' };
  const child = spawn(process.execPath, ['scripts/start.mjs'], { env, stdio: ['ignore', 'ignore', 'inherit'] });
  const ended = once(child, 'exit');
  onTestFinished(async () => {
    child.kill();
    await ended;
    await rm(DATA, { recursive: true });
  });

  const [origin, chatUrl] = [`http://localhost:${PORT}`, `http://localhost:${CHAT_PORT}`];
  await expect
    .poll(() => Promise.all([fetch(origin), fetch(chatUrl)]), { timeout: 300_000, interval: 500 })
    .toBeTruthy();
  return { origin, chatUrl };
}
