/** A restless finger uses the built app, while a neighbour works and the server is slow or fails now and then. */
import { setTimeout as wait } from 'node:timers/promises';
import { type Random, seededRandom } from '@server/seed/random';
import { PlainClient } from '@server/testing/plain_client';
import { errors } from 'playwright';
import type { DeviceName } from '../devices';
import { HostedApp } from '../hosted_app';
import { doSomething } from '../truth/neighbour';
import { Finger } from './finger';
import type { Sight } from './sight';
import { bringKeyboard, control, PHONE, startServer, TABLET, watch } from './stage';

const IPHONE = 'Mozilla/5.0 (iPhone; CPU iPhone OS 17_4 like Mac OS X) AppleWebKit/605.1.15 Mobile/15E148 Safari/604.1';
const TROUBLES = [{ status: 500 }, { status: 403 }, { drop: true }, { delay: 400 }, { delay: 2000 }];
/** The number of steps between two rests. */
const ROUND = 20;
/** The longest pause between two steps, in milliseconds. */
const PAUSE = 300;
/**
 * How many looks in a row must show a fault. Looks are counted rather than seconds, so that a slow machine gets more
 * time.
 */
const PATIENCE = 300;
const LOOK_PAUSE = 200;
/** How often the finger goes wrong before it leaves the first screen. */
const WRONG_TAPS = 3;
/** After so many looks, a tap has opened nothing. */
const OPENING_LOOKS = 10;
const STEPS_TOLD = 30;
/** After a step back, the page moves through its history for so many milliseconds at most. That would stop a load. */
const MOVING_MS = 200;

interface Walk {
  app: HostedApp;
  /** The addresses of the chat servers. */
  urls: string[];
  finger: Finger;
  random: Random;
  /** Lets somebody else do something; gives what it was. */
  neighbour(): Promise<string>;
  diary: string[];
  findings: string[];
}

/**
 * Lets a finger use the app. Gives a report of what was found, with the last steps, or "". The seed settles the device,
 * the person and every random number; what the finger meets depends on the machine's pace too.
 */
export async function walk(seed: number, steps: number, device: DeviceName = 'usual'): Promise<string> {
  const servers = await Promise.all(Array.from({ length: seed & 8 ? 2 : 1 }, startServer));
  const urls = servers.map(({ url }) => url);
  const app = await HostedApp.start(urls, { device });
  try {
    const way = await setOut(app, urls, seed);
    await wander(way, steps).catch((error) => way.findings.push(`The walk broke off: ${error}`));
    if (!way.findings.length) return '';
    await app.page.screenshot({ path: `build/finger-${seed}.png` }).catch(() => {}); // a crashed page gives none
    return [`Seed ${seed} found:`, ...way.findings, 'The last steps:', ...way.diary.slice(-STEPS_TOLD)].join('\n');
  } finally {
    await app.close();
    for (const server of servers) server.close();
  }
}

async function setOut(app: HostedApp, urls: string[], seed: number): Promise<Walk> {
  const [url = '', otherUrl] = urls;
  await app.openBrowser({ microphone: true });
  const { context, page } = app;
  context.setDefaultTimeout(120_000);
  const session = await context.newCDPSession(page);
  await page.setViewportSize(seed & 1 ? PHONE : TABLET);
  if (seed & 2) await session.send('Emulation.setUserAgentOverride', { userAgent: IPHONE });
  const findings = watch(app);
  await context.addInitScript(bringKeyboard);
  await app.signIn(url, seed & 4 ? 'ann' : 'bob');
  await page.getByTestId('tab_bar.home.tab').waitFor();
  if (otherUrl) await app.addServer(otherUrl, 'Pier', 'cleo');

  const random = seededRandom(seed);
  const [ann, bob] = await Promise.all([PlainClient.signIn(url, 'ann'), PlainClient.signIn(url, 'bob')]);
  const neighbour = () => doSomething(ann, [bob.id], seededRandom(random() * 2 ** 32));
  return { app, urls, finger: new Finger(page, session, random), random, neighbour, diary: [], findings };
}

async function wander(way: Walk, steps: number) {
  for (let step = 1; step <= steps && !way.findings.length; step++) {
    await takeStep(way);
    if (step % ROUND === 0) await rest(way);
    if (step % (2 * ROUND) !== 0) continue;
    await goHome(way);
    for (let taps = 0; taps < WRONG_TAPS; taps++) await tapWrong(way);
    await changeTab(way);
  }
}

async function takeStep(way: Walk) {
  const { finger, random, diary } = way;
  if (random() < 0.08) diary.push(`  server: ${await makeTrouble(way)}`);
  if (random() < 0.08) diary.push(`  neighbour: ${await way.neighbour()}`);
  if (random() < 0.015) diary.push(await loadAnew(way));
  const sight = await see(way);
  if (sight) diary.push(await finger.move(sight));
  await wait(random() * PAUSE);
}

/**
 * Loads the page anew, or shares something from another app. Another load may cut this one short, but one that never
 * ends is a fault.
 */
async function loadAnew({ app, random }: Walk) {
  const isShare = random() < 0.5;
  await wait(MOVING_MS);
  const load = isShare ? app.share('https://example.com/a Ahoy there', 'boats.txt') : app.page.reload();
  await load.catch(async (error) => {
    if (!(error instanceof errors.TimeoutError)) return;
    const state = () => `${document.readyState} after ${Math.round(performance.now() / 1000)} s`;
    throw new Error(`${error.message}\nThe page is ${await app.page.evaluate(state)}`);
  });
  return isShare ? 'share from another app' : 'reload';
}

async function makeTrouble({ urls, finger, random }: Walk) {
  const [action, trouble] =
    random() < 0.8
      ? ['fault', { ...finger.pick(TROUBLES), times: finger.pick([1, 2, 4, 8]) }]
      : ['sockets', { action: finger.pick(['drop', 'forget', 'pause']) }];
  await control(finger.pick(urls) ?? '', action, { method: '.', path: '^/(api|plugins)', ...trouble });
  return JSON.stringify(trouble);
}

/** With the server well again, every spinner must end, something must show and the first screen must be whole. */
async function rest(way: Walk) {
  await calm(way);
  way.diary.push('  server: calm');
  await insist(way, ({ isBlank, spinners, missing }) => {
    if (isBlank) return 'A blank screen';
    return spinners.length ? `A spinner that never ends, in ${spinners.join(', ')}` : missing;
  });
}

/** From everywhere, going back and answering what is asked must lead to the first screen. */
async function goHome(way: Walk) {
  const { app, finger, diary } = way;
  await calm(way);
  await insist(way, async (sight, looks) => {
    const cover = sight.cover ?? (app.page.url().endsWith('/share') ? 'what was shared' : undefined);
    if (cover === undefined) return undefined;
    const move = await (sight.isAsking && looks % 2 ? finger.tapAny(sight.targets) : finger.escape());
    if (looks < STEPS_TOLD / 3) diary.push(`homewards: ${move}`);
    return `No way back from "${cover}"`;
  });
}

/** Goes back as soon as a tap has opened something. */
async function tapWrong(way: Walk) {
  const { finger, diary } = way;
  diary.push(`by mistake: ${await finger.tapAny((await see(way))?.targets ?? [])}`);
  for (let looks = 0; (await finger.look())?.cover === undefined; looks++) if (looks === OPENING_LOOKS) return;
  diary.push(`at once: ${await finger.escape()}`);
  await rest(way);
}

/** Goes to another tab. Left to itself the finger would stay among the channels, which have the most to press. */
async function changeTab(way: Walk) {
  const targets = (await see(way))?.targets.filter(({ name }) => name.startsWith('tab_bar.')) ?? [];
  way.diary.push(await way.finger.tapAny(targets));
}

/** Looks until `findFault` gives nothing. A fault that is still there after `PATIENCE` looks is a finding. */
async function insist(
  way: Walk,
  findFault: (sight: Sight, looks: number) => Promise<string | undefined> | string | undefined,
) {
  for (let looks = 0; !way.findings.length; looks++) {
    const sight = await see(way);
    const fault = sight ? await findFault(sight, looks) : 'The page can’t be looked at';
    if (!fault) return;
    if (looks === PATIENCE) way.findings.push(fault);
    await wait(LOOK_PAUSE);
  }
}

/**
 * Looks at the page. When a screen closes by itself just before a step back, that step rightly leaves the app, which is
 * then opened again.
 */
async function see({ app, finger, findings, diary }: Walk) {
  if (app.page.url().includes('/tests/')) {
    diary.push('open the app again');
    await app.page.goto(app.origin);
  }
  const sight = await finger.look();
  if (sight?.hasBrokenPost) findings.push('A post that can’t be drawn');
  return sight;
}

const calm = ({ urls }: Walk) => Promise.all(urls.map((url) => control(url, 'calm', {})));
