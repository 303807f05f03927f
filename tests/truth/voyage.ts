/** People with devices and one without act at random against one server, while connections and requests go wrong. */
import { setTimeout as wait } from 'node:timers/promises';
import { isDeepStrictEqual } from 'node:util';
import { type Random, seededRandom } from '@server/seed/random';
import { PlainClient } from '@server/testing/plain_client';
import { doSomething } from './neighbour';
import { makeNews } from './news';
import { askPicture, askSaved, askSent, askStretches, type Picture, type Sent, type Stretch } from './picture';

export interface Device {
  /** Who holds it. */
  name: string;
  signIn(): Promise<unknown>;
  /** Does the thing of that number, and gives what it was. */
  act(number: number): Promise<string>;
  comeBack(): Promise<unknown>;
  lookThrough(): Promise<unknown>;
  readPicture(): Promise<Picture>;
  readStretches(since?: number): Promise<Stretch[]>;
  readSaved(): Promise<string[]>;
  readSent(): Promise<Sent[]>;
  getConnectionId(): Promise<string | undefined>;
  restart(): Promise<unknown>;
}

export interface Voyage {
  url: string;
  devices: Device[];
  seed: number;
  /** The number of steps of both legs together. */
  steps: number;
  isCollapsed: boolean;
  /** Whether requests fail as well, and not only connections. */
  isRough: boolean;
}

export interface Difference {
  /** The device's name. */
  name: string;
  stored: unknown;
  true: unknown;
}

type Log = (line: string) => void;

interface Crew extends Voyage {
  /** The holders of the devices, as the server answers them. */
  people: PlainClient[];
  ann: PlainClient;
  random: Random;
  log: Log;
}

/** How long a store may take to agree with the server, in ms. */
const PATIENCE = 30_000;
/** The longest pause between two steps, in ms. */
const PAUSE = 40;

/**
 * Lets everybody act, and gives the differences between the stores and the server. On the first leg devices miss events
 * for good, and may keep old posts until these are looked at. On the second they hear of everything, however late: then
 * their posts must be true without a look. In the end they only listen.
 */
export async function sail(voyage: Voyage, log: Log): Promise<Difference[]> {
  const { url, devices, isCollapsed, seed } = voyage;
  await control(url, 'config', { CollapsedThreads: isCollapsed ? 'always_on' : 'disabled' });
  await Promise.all(devices.map((device) => device.signIn()));
  const people = await Promise.all(devices.map(({ name }) => PlainClient.signIn(url, name)));
  const crew = { ...voyage, people, ann: await PlainClient.signIn(url, 'ann'), random: seededRandom(seed), log };
  for (const losesEvents of [true, false]) {
    const untrue = await sailLeg(crew, { losesEvents });
    if (untrue.length) return untrue;
  }
  return hearNews(crew);
}

async function sailLeg(crew: Crew, { losesEvents }: { losesEvents: boolean }): Promise<Difference[]> {
  const { url, devices, isCollapsed, log } = crew;
  const start = await listenFromNow(devices);
  await act(crew, { losesEvents });
  await control(url, 'calm', {});
  await Promise.all(devices.map((device) => device.comeBack()));
  log('calm');
  const untrue = await compareUnseen(crew, losesEvents ? { ...start, connections: [] } : start);
  if (untrue.length) return untrue;
  return compare(crew, {
    async read(device) {
      await device.lookThrough();
      return { seen: await device.readStretches(), saved: await device.readSaved() };
    },
    ask: async (person, { seen }) => ({
      seen: await askStretches(person, seen, { isCollapsed, wereOpened: true }),
      saved: await askSaved(person),
    }),
  });
}

/** The devices are left alone with what they hear, in calm. So only the handler of an event can bring what it tells. */
async function hearNews(crew: Crew): Promise<Difference[]> {
  const { url, devices, people, ann, log } = crew;
  const [me = ann] = people;
  const start = await listenFromNow(devices);
  for await (const _ of makeNews({ me, ann, configure: (config) => control(url, 'config', config) })) {
    log('news');
    const untrue = await compareUnseen(crew, start);
    if (untrue.length) return untrue;
  }
  return [];
}

interface Listening {
  since: number;
  /** A device that still has one of these has heard of everything since then. */
  connections: (string | undefined)[];
}

const listenFromNow = async (devices: Device[]): Promise<Listening> => ({
  since: Date.now(),
  connections: await Promise.all(devices.map((device) => device.getConnectionId())),
});

/**
 * Compares what must be true without a look at it. Posts are only if the device has heard of everything: a server
 * remembers only so many events, and a load that fails begins a new connection.
 */
const compareUnseen = (crew: Crew, { since, connections }: Listening) =>
  compare(crew, {
    read: async (device) => ({
      picture: await device.readPicture(),
      sent: await device.readSent(),
      unseen: connections.includes(await device.getConnectionId()) ? await device.readStretches(since) : [],
    }),
    ask: async (person, { sent, unseen }) => ({
      picture: await askPicture(person, crew),
      sent: await askSent(person, sent),
      unseen: await askStretches(person, unseen, { isCollapsed: crew.isCollapsed, wereOpened: false }),
    }),
  });

/** Everybody does one thing after another, but nobody waits for the others. */
async function act(crew: Crew, { losesEvents }: { losesEvents: boolean }) {
  const { ann, devices, people, steps, random, log } = crew;
  const ids = people.map(({ id }) => id);
  const use = (device: Device, number: number) =>
    losesEvents && number < 0.02 ? device.restart().then(() => 'restart') : device.act(number);
  const actors = [
    async (number: number) => `ann ${await doSomething(ann, ids, seededRandom(number * 2 ** 32))}`,
    ...devices.map((device, at) => async (number: number) => `${device.name}${at} ${await use(device, number)}`),
  ];
  const done = actors.map(() => Promise.resolve());
  for (let step = 0; step < steps / 2; step++) {
    const at = Math.floor(random() * actors.length);
    const number = random();
    done[at] = Promise.resolve(done[at]).then(async () => log(`${step} ${await actors[at]?.(number)}`));
    if (random() < 0.08) log(`${step} ${await makeTrouble(crew, { losesEvents })}`);
    await wait(random() * PAUSE);
  }
  await Promise.all(done);
}

async function makeTrouble({ url, random, isRough }: Crew, { losesEvents }: { losesEvents: boolean }): Promise<string> {
  const pick = <Entry>(list: readonly Entry[]) => list[Math.floor(random() * list.length)];
  if (random() < 0.2) {
    for (const SiteName of ['Mole', pick(['Harbour', 'Port'])]) await control(url, 'config', { SiteName });
    return 'config';
  }
  const cuts = ['drop', 'pause', 'resume', losesEvents ? 'forget' : 'resume'];
  const [action, trouble] =
    isRough && random() < 0.6
      ? ['fault', { ...pick([{ status: 500 }, { drop: true }, { delay: 400 }]), times: pick([1, 2, 3, 4]) }]
      : ['sockets', { action: pick(cuts), user: pick(['bob', undefined]) }];
  await control(url, action, { method: '.', path: '^/api', ...trouble });
  return `${action} ${JSON.stringify(trouble)}`;
}

const control = (url: string, action: string, body: object) =>
  fetch(`${url}/_control/${action}`, { method: 'POST', body: JSON.stringify(body) });

interface Comparison<T> {
  read(device: Device): Promise<T>;
  ask(person: PlainClient, stored: T): Promise<T>;
}

/** Compares until nothing differs, or until `PATIENCE` is over. */
async function compare<T>({ devices, people }: Crew, { read, ask }: Comparison<T>) {
  const end = Date.now() + PATIENCE;
  for (;;) {
    const pairs = await Promise.all(
      people.map(async (person, at) => {
        const device = devices[at];
        const stored = device && (await read(device));
        return { name: `${device?.name}${at}`, stored, true: stored && (await ask(person, stored)) };
      }),
    );
    const untrue = pairs.filter((pair) => !isDeepStrictEqual(pair.stored, pair.true));
    if (!untrue.length || Date.now() > end) return untrue;
    await wait(300);
  }
}
