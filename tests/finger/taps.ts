/**
 * A hasty finger and a broad one go through the app's screens. The second of two quick taps may press nothing that the
 * first has brought there, and may not undo what that did. Any tap presses only what lies under it. The first of two taps
 * and the broad ones wait until the screen has stood for long enough, or they would do nothing.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { type Random, seededRandom } from '@server/seed/random';
import type { Page } from 'playwright';
import { HostedApp } from '../hosted_app';
import { watchClicks } from './clicks';
import { Finger, kindOf } from './finger';
import { Guide } from './guide';
import { PRESSABLE, type Target } from './sight';
import { control, PHONE, startServer, TABLET, watch } from './stage';
import { type ScreenName, WAYS } from './ways';
import { setUpWorkbench } from './workbench';

/** Between two taps, in milliseconds. Each seed takes one of them. */
const PAUSES = [250, 400, 130];
/** What a tap causes has begun by then. */
const REACTION_MS = 700;
const LATE_MS = 200;
/** Half the breadth of a finger. */
const RADIUS = 15;
/** How often the broad finger touches a screen. */
const TOUCHES = 80;
/** Tapped twice on one screen. */
const MOST_TARGETS = 12;
/** So many seeds share the screens: first on a phone, then on a tablet. A power of two. */
const SHARES = 8;
/** Requests that one tap may cause several times: they read, tell where somebody is, or store various preferences. */
const QUIET = /^GET|\/(ids|usernames|search|view|typing|status|preferences)\b/;

/** Screens, each with the names of what to try there. Without names, it is chosen at random. */
type Plan = Partial<Record<ScreenName, RegExp[] | undefined>>;

interface Trip {
  page: Page;
  /** The address of the chat server. */
  url: string;
  finger: Finger;
  guide: Guide;
  random: Random;
  isTablet: boolean;
  /** Between two taps. */
  pause: number;
  /** How often each kind of element was tapped twice. */
  tried: Map<string, number>;
  findings: string[];
}

/**
 * Gives a report of what was found, or "". The seed settles the device, the pause between two taps, and which screens to
 * go to unless there is a plan.
 */
export async function tapAround(seed: number, plan: Plan = shareOf(seed)): Promise<string> {
  const server = await startServer();
  await setUpWorkbench(server.url);
  const app = await HostedApp.start([server.url]);
  try {
    const trip = await setOut(app, server.url, seed);
    for (const [screen, names] of Object.entries(plan)) {
      await tryScreen(trip, screen as ScreenName, names).catch((error) => trip.findings.push(`${screen}: ${error}`));
    }
    return trip.findings.join('\n');
  } finally {
    await app.close();
    server.close();
  }
}

const shareOf = (seed: number): Plan =>
  Object.fromEntries(
    Object.keys(WAYS)
      .filter((_, at) => at % SHARES === seed % SHARES)
      .map((screen) => [screen, undefined]),
  );

async function setOut(app: HostedApp, url: string, seed: number): Promise<Trip> {
  await app.openBrowser({ microphone: true });
  const { context, page } = app;
  const session = await context.newCDPSession(page);
  await context.addInitScript(watchClicks, PRESSABLE);
  const isTablet = Boolean(seed & SHARES);
  await page.setViewportSize(isTablet ? TABLET : PHONE);
  const findings = watch(app);
  await app.signIn(url, 'ann');
  await page.getByTestId('tab_bar.home.tab').waitFor();
  const random = seededRandom(seed);
  const finger = new Finger(page, session, random);
  const guide = new Guide({ app, url, finger, isTablet });
  const pause = PAUSES[seed % PAUSES.length] ?? 0;
  return { page, url, finger, guide, random, isTablet, pause, tried: new Map(), findings };
}

async function tryScreen(trip: Trip, screen: ScreenName, names?: RegExp[]) {
  const { findings, guide, isTablet } = trip;
  const sight = await guide.leadTo(screen);
  if (!sight) return isTablet ? undefined : findings.push(`${screen}: no way there`);
  findings.push(...(await touchBroadly(trip)).map((fault) => `${screen}: ${fault}`));
  for (const name of names ?? choose(trip, sight.targets)) {
    const target = await guide.findAgain(screen, name);
    const fault = target ? await tapTwice(trip, target) : names && `nothing is called ${name}`;
    if (fault) findings.push(`${screen}: ${fault}`);
  }
}

/** Chooses at random among the kinds that were tried least, and gives the names. Logging out would end the trip. */
function choose({ random, tried }: Trip, targets: Target[]) {
  const countOf = (target: Target) => tried.get(kindOf(target)) ?? 0;
  const pressable = targets.filter(({ isField, name }) => !isField && !/log ?out/i.test(name));
  const kinds = new Map(pressable.map((target) => [kindOf(target), target]));
  const ranks = [...kinds.values()].map((target) => ({ target, rank: countOf(target) + random() }));
  const chosen = ranks.sort((one, other) => one.rank - other.rank).slice(0, MOST_TARGETS);
  for (const { target } of chosen) tried.set(kindOf(target), countOf(target) + 1);
  return chosen.map(({ target }) => target.name);
}

/** Touches the screen all over, while clicks do nothing. */
async function touchBroadly({ finger, page, random }: Trip) {
  const { width, height } = page.viewportSize() ?? PHONE;
  await finger.recognise({ x: width / 2, y: height / 2 });
  await page.evaluate(() => clicks.take({ hold: true }));
  for (let touch = 0; touch < TOUCHES; touch++) {
    await finger.touch({ x: random() * width, y: random() * height, radius: RADIUS });
  }
  await wait(100); // the last click comes after its touch
  const strays = (await page.evaluate(() => clicks.take())).filter(
    ({ isMeant, pressed, touched }) => !isMeant && pressed && touched,
  );
  return [...new Set(strays.map(({ touched, pressed }) => `a touch on "${touched}" presses "${pressed}"`))];
}

async function tapTwice({ finger, page, pause, url }: Trip, target: Target) {
  await page.evaluate(() => clicks.take());
  await takeWrites(url);
  const start = Date.now();
  await finger.tapTwice(target, pause);
  const isLate = Date.now() - start > pause + LATE_MS;
  await wait(REACTION_MS);
  const [, second] = await page.evaluate(() => clicks.take());
  const what = `a second tap on "${target.name}" after ${pause} ms`;
  if (!second?.pressed || second.isField) return undefined;
  if (!second.isRepeated) return `${what} presses "${second.pressed}"`;
  // The app counts real time for this, so a busy machine may make two tries of one double tap.
  const written = second.isSwitch || isLate ? undefined : findRepeated(await takeWrites(url));
  return written && `${what} writes again to ${written}`;
}

/** Gives the paths that were written to since the last time. */
async function takeWrites(url: string) {
  const requests: { method: string; path: string }[] = await (await control(url, 'requests')).json();
  return requests.filter(({ method, path }) => !QUIET.test(`${method} ${path}`)).map(({ path }) => path);
}

const findRepeated = (paths: string[]) => paths.find((path, at) => paths.indexOf(path) < at);
