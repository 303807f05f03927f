import { PlainCaller } from '@server/testing/plain_caller';
import { PlainClient } from '@server/testing/plain_client';
import { TestServer } from '@server/testing/test_server';
import { type Browser, chromium } from 'playwright';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { launchOptions } from '../scripts/set_up.mjs';
import { Caller } from './caller';
import { FAKE_MEDIA } from './devices';
import { HostedApp } from './hosted_app';
import { setVisibility, switchOnLock } from './system_notifications';

declare global {
  var usedMedia: { microphones: MediaStreamTrack[]; peers: RTCPeerConnection[] };
}

const chat = new TestServer();
const PATIENT = { timeout: 60_000 };
let app: HostedApp;
let annsBrowser: Browser;

beforeEach(async () => {
  [app, annsBrowser] = await Promise.all([
    HostedApp.start([chat.url], { device: 'narrowWindow' }),
    chromium.launch(launchOptions(FAKE_MEDIA)),
  ]);
  await app.openBrowser({ microphone: true });
  await app.page.addInitScript(noteMedia);
  await app.page.addInitScript(stretchTimeLimits);
  await app.signIn(chat.url, 'bob');
});
afterEach(() => Promise.all([app.close(), annsBrowser.close()]));

/** Covered screens keep their bars. */
const inFront = () => app.page.locator(':not([inert] *)');
const button = (name: string | RegExp) => app.page.getByRole('button', { name, exact: true }).and(inFront());
const confirm = (name: string) => app.page.getByRole('alertdialog').getByRole('button', { name }).tap();
/** A call closes the sheet that it was started from once it stands. Until then both have its bar. */
const sheetIsGone = () => app.page.getByTestId('ChannelInfo').waitFor({ state: 'detached' });
const expectMedia = (state: Partial<Awaited<ReturnType<typeof readMedia>>>) =>
  expect.poll(() => app.page.evaluate(readMedia), PATIENT).toMatchObject(state);
const NOTHING_OPEN = { microphones: [], peers: 0, players: 0 };

test('two people hear each other, and the microphone closes with leaving and with logging out', async () => {
  await app.page.getByText('Town Square', { exact: true }).tap();
  await button(/^Town Square.*members/).tap();
  await button('Start Call').tap();
  await sheetIsGone();
  await app.page.getByRole('status').getByText('Call, Muted').waitFor({ state: 'attached' });
  await button('Unmute').waitFor();
  await expectMedia({ microphones: ['muted'], peers: 1 });

  const ann = await Caller.join(annsBrowser, chat.url, { name: 'ann' });
  await ann.talk();
  await expectMedia({ hears: true, players: 1 });
  await button('Unmute').tap();
  await expect.poll(ann.received, PATIENT).toMatchObject({ voices: 1 });
  await button('Mute').tap();
  await expectMedia({ microphones: ['muted'] });

  await button('Leave call').tap();
  await confirm('Leave call');
  await expectMedia(NOTHING_OPEN);
  await expect.poll(() => ann.plain.heard('user_left'), PATIENT).toHaveLength(1);

  await button('Join').tap();
  await expectMedia({ microphones: ['muted'], hears: true, players: 1 });
  const otherTab = await app.context.newPage();
  await otherTab.goto(app.origin);
  await otherTab.getByText('Are you sure you want to leave this call?').waitFor();
  await otherTab.close();
  await expectMedia({ microphones: ['muted'], hears: true, players: 1 });
  await button('Unmute').tap();
  ann.plain.say('leave');
  await expectMedia({ microphones: ['open'], players: 0 });

  await app.page.goBack();
  await app.page.getByTestId('tab_bar.account.tab').tap();
  await button(/^Log out/).tap();
  await confirm('Log out');
  await expectMedia(NOTHING_OPEN);
  await expect.poll(() => ann.plain.call(), PATIENT).toBeUndefined();
});

test('nobody is heard or called unseen, wherever the app is; a lock mutes, and leaving the page asks first', async () => {
  const { page } = app;
  const device = await app.context.newCDPSession(page);
  await device.send('WebAuthn.enable');
  await device.send('WebAuthn.addVirtualAuthenticator', {
    options: { protocol: 'ctap2', transport: 'internal', hasUserVerification: true, isUserVerified: true },
  });
  await switchOnLock(app, chat);
  await page.reload();

  async function startCall() {
    await page.getByText('Town Square', { exact: true }).tap();
    await button(/^Town Square.*members/).tap();
    await button('Start Call').tap();
  }
  for (const path of ['calls/version', 'calls/config']) {
    await chat.control('fault', { method: 'GET', path, delay: 3000 });
    const [asked, answered] = [page.waitForRequest(new RegExp(path)), page.waitForResponse(new RegExp(path))];
    await startCall();
    await page.getByText('Starting...').waitFor();
    await asked;
    await page.goBack();
    await page.goBack();
    await answered;
    await page.waitForTimeout(1000); // time for what mustn't happen
    expect(await page.evaluate(() => usedMedia.microphones)).toEqual([]);
  }

  await startCall();
  await sheetIsGone();
  await button('Unmute').tap();
  await page.goBack();
  await page.getByTestId('tab_bar.account.tab').tap();
  await button('Mute').waitFor();
  await expectMedia({ microphones: ['open'] });
  const client = await PlainClient.signIn(chat.url, 'ann');
  const bob = await client.ask<{ id: string }>('GET', '/users/username/bob');
  const { name } = await client.ask<{ name: string }>('POST', '/channels/direct', [client.id, bob.id]);
  const ann = await PlainCaller.connect(chat.url, 'ann', name);
  await ann.join();
  const invitation = page.getByText('ann is inviting you to a call');
  await invitation.waitFor();
  await button('Settings').tap();
  await button('Display').waitFor();
  await button('Mute').waitFor();
  await expect.poll(() => invitation.and(inFront()).count()).toBe(1);

  await setVisibility(app, 'hidden');
  await page.clock.setSystemTime(Date.now() + 6 * 60_000);
  await setVisibility(app, 'visible');
  await expectMedia({ microphones: ['muted'], peers: 1 });

  const question = page.waitForEvent('dialog');
  const reload = page.evaluate(() => location.reload());
  await (await question).dismiss();
  await reload;
  await expectMedia({ peers: 1 });
  await page.reload(); // which agrees to leave
  await page.getByRole('alertdialog', { name: 'Call ended' }).waitFor();
});

function noteMedia() {
  globalThis.usedMedia = { microphones: [], peers: [] };
  const { getUserMedia } = MediaDevices.prototype;
  MediaDevices.prototype.getUserMedia = async function (wish) {
    const stream = await getUserMedia.call(this, wish);
    usedMedia.microphones.push(...stream.getTracks());
    return stream;
  };
  globalThis.RTCPeerConnection = class extends RTCPeerConnection {
    constructor(config?: RTCConfiguration) {
      super(config);
      usedMedia.peers.push(this);
    }
  };
}

async function readMedia() {
  const peers = usedMedia.peers.filter(({ signalingState }) => signalingState !== 'closed');
  const reports = await Promise.all(peers.map((peer) => peer.getStats()));
  const lines: RTCInboundRtpStreamStats[] = reports.flatMap((report) => [...report.values()]);
  const live = usedMedia.microphones.filter(({ readyState }) => readyState === 'live');
  return {
    microphones: live.map(({ enabled }): string => (enabled ? 'open' : 'muted')),
    peers: peers.length,
    players: [...document.querySelectorAll('audio')].filter(({ paused }) => !paused).length,
    hears: lines.some(({ type, totalAudioEnergy }) => type === 'inbound-rtp' && totalAudioEnergy),
  };
}

/**
 * Makes long time-outs longer: the seconds that a call waits for its peer and for the lock are too few for a busy
 * machine.
 */
function stretchTimeLimits() {
  const { setTimeout } = window;
  const stretched = (work: TimerHandler, delay = 0, ...values: unknown[]) =>
    setTimeout(work, delay >= 5000 ? Math.max(delay, 60_000) : delay, ...values);
  Object.assign(window, { setTimeout: stretched });
}
