import { TestServer } from '@server/testing/test_server';
import { type Browser, chromium } from 'playwright';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { launchOptions } from '../scripts/set_up.mjs';
import { Caller } from './caller';
import { FAKE_MEDIA } from './devices';

const server = new TestServer();
const PATIENT = { timeout: 60_000 };
let browser: Browser;

beforeEach(async () => {
  browser = await chromium.launch(launchOptions(FAKE_MEDIA));
});
afterEach(() => browser.close());

const receives = (caller: Caller, what: { voices?: number; screens?: number }) =>
  expect.poll(caller.received, PATIENT).toMatchObject(what);

test('everybody hears everybody else, whoever began to talk first and however they signal', async () => {
  const ann = await Caller.join(browser, server.url, { name: 'ann' });
  await ann.talk();
  const bob = await Caller.join(browser, server.url, { name: 'bob', dcSignaling: false });
  await receives(bob, { voices: 1 });
  const cleo = await Caller.join(browser, server.url, { name: 'cleo' });
  await Promise.all([bob.talk(), cleo.talk()]);
  for (const caller of [ann, bob, cleo]) await receives(caller, { voices: 2 });
  const talking = () => new Set(ann.plain.heard('user_voice_on').map(({ session_id }) => session_id)).size;
  await expect.poll(talking, PATIENT).toBe(3);

  // Bob sends his voice over the same line that brought him Ann's. It has to go on when she leaves.
  ann.plain.say('leave');
  await receives(await Caller.join(browser, server.url, { name: 'max' }), { voices: 2 });
});

test('a shared screen reaches who comes late, lets them talk, and another can follow it', async () => {
  const ann = await Caller.join(browser, server.url, { name: 'ann' });
  await ann.shareScreen();
  const bob = await Caller.join(browser, server.url, { name: 'bob' });
  await receives(bob, { screens: 1 });
  await bob.talk();
  await receives(ann, { voices: 1 });

  ann.plain.say('screen_off');
  await expect.poll(() => bob.plain.heard('user_screen_off')).toHaveLength(1);
  await bob.shareScreen();
  await receives(ann, { screens: 1 });
});
