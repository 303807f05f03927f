/** People with devices and one without act at random against one server, while connections and requests go wrong. */
import { setTimeout as wait } from 'node:timers/promises';
import { isDeepStrictEqual } from 'node:util';
import { type Random, seededRandom } from '@server/seed/random';
import { PlainClient } from '@server/testing/plain_client';
import { answerMany, beginThreads, stirThreads } from './long_threads';
import { doSomething } from './neighbour';
import { makeNews } from './news';
import {
  askIsCollapsed,
  askPicture,
  askSaved,
  askSent,
  askStretches,
  type Picture,
  type Sent,
  type Stretch,
} from './picture';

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
  readOpenChannel(): Promise<Stretch | undefined>;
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
  startsCollapsed: boolean;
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
  longThreads: string[];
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
  const { url, devices, startsCollapsed, seed } = voyage;
  await control(url, 'config', { CollapsedThreads: startsCollapsed ? 'default_on' : 'default_off' });
  const random = seededRandom(seed);
  const ann = await PlainClient.signIn(url, 'ann');
  const longThreads = await beginThreads(ann, random);
  await Promise.all(devices.map((device) => device.signIn()));
  const people = await Promise.all(devices.map(({ name }) => PlainClient.signIn(url, name)));
  for (const me of people) await answerMany({ me, thread: longThreads[0] ?? '', random: () => 1 });
  const crew = { ...voyage, people, ann, longThreads, random, log };
  const parts = [
    () => sailLeg(crew, { losesEvents: true }),
    () => sailLeg(crew, { losesEvents: false }),
    () => missSwitches(crew),
    () => hearNews(crew),
  ];
  for (const part of parts) {
    const untrue = await part();
    if (untrue.length) return untrue;
  }
  return [];
}

async function sailLeg(crew: Crew, { losesEvents }: { losesEvents: boolean }): Promise<Difference[]> {
  const { url, devices, log } = crew;
  const start = await listenFromNow(devices);
  await act(crew, { losesEvents });
  await control(url, 'calm', {});
  if (losesEvents) await missTalk(crew);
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
      seen: await askStretches(person, seen, { wereOpened: true }),
      saved: await askSaved(person),
    }),
  });
}

/** Devices miss a part of what is said. Nobody switches collapsed threads any more, which would fill all gaps. */
async function missTalk(crew: Crew) {
  for (const isMissed of [false, true, false, true, false]) {
    await Promise.all(crew.devices.map((device) => device.comeBack()));
    crew.log(await talkMuch(crew, { isMissed }));
  }
}

/** Collapsed threads are switched to and fro while no device hears of it. What shows in the open channels must follow. */
async function missSwitches(crew: Crew): Promise<Difference[]> {
  const { devices, people, ann, random, log } = crew;
  const wasOn = await askIsCollapsed(people[0] ?? ann);
  for (const isOn of [!wasOn, wasOn]) {
    await Promise.all(people.map(async (person, at) => discuss(person, await devices[at]?.readOpenChannel())));
    log(await switchThreads(crew, { isOn, isMissed: true }));
    await Promise.all(devices.map((device) => (random() < 0.5 ? device.restart() : device.comeBack())));
    const untrue = await compareUnseen(crew, { since: Date.now(), connections: [] });
    if (untrue.length) return untrue;
  }
  return [];
}

/** Writes a message with a reply, unless the channel was archived meanwhile. */
async function discuss(person: PlainClient, { channelId }: Partial<Stretch> = {}) {
  const root = channelId && (await person.post(channelId, 'Question').catch(() => undefined));
  if (root) await person.post(root.channel_id, 'Answer', { root_id: root.id });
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
      open: await device.readOpenChannel(),
      unseen: connections.includes(await device.getConnectionId()) ? await device.readStretches(since) : [],
    }),
    ask: async (person, { open, sent, unseen }) => ({
      picture: await askPicture(person, open?.channelId),
      sent: await askSent(person, sent),
      open: open && (await askStretches(person, [open], { wereOpened: true }))[0],
      unseen: await askStretches(person, unseen, { wereOpened: false }),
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
    if (random() < 0.05) log(`${step} ${await talkMuch(crew, { isMissed: losesEvents && random() < 0.5 })}`);
    await wait(random() * PAUSE);
  }
  await Promise.all(done);
}

async function talkMuch({ url, ann, people, longThreads, random }: Crew, { isMissed }: { isMissed: boolean }) {
  const pick = <Entry>(list: readonly Entry[]) => list[Math.floor(random() * list.length)];
  const scene = { ann, me: pick(people) ?? ann, thread: pick(longThreads) ?? '' };
  const talk = () => stirThreads({ ...scene, random: seededRandom(random() * 2 ** 32) });
  return isMissed ? `missed: ${await whileAway(url, talk)}` : talk();
}

/** No device hears of what is done meanwhile, also not later. */
async function whileAway<T>(url: string, work: () => Promise<T>): Promise<T> {
  await control(url, 'sockets', { action: 'pause' });
  const result = await work();
  for (const action of ['forget', 'resume']) await control(url, 'sockets', { action });
  return result;
}

async function makeTrouble(crew: Crew, { losesEvents }: { losesEvents: boolean }): Promise<string> {
  const { url, random, isRough } = crew;
  const pick = <Entry>(list: readonly Entry[]) => list[Math.floor(random() * list.length)];
  const kind = random();
  if (kind < 0.1) return switchThreads(crew, { isOn: random() < 0.5, isMissed: losesEvents && random() < 0.5 });
  if (kind < 0.25) {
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

/**
 * Collapsed threads are switched by the administrator, or by each person at another client. If that is missed, devices
 * only find it out when they load everything again.
 */
async function switchThreads(crew: Crew, { isOn, isMissed }: { isOn: boolean; isMissed: boolean }): Promise<string> {
  const mayChoose = crew.random() < 0.5;
  const work = () => setThreads(crew, { isOn, mayChoose });
  await (isMissed ? whileAway(crew.url, work) : work());
  return `threads ${isOn ? 'on' : 'off'}${mayChoose ? ' by choice' : ''}${isMissed ? ', missed' : ''}`;
}

async function setThreads({ url, people }: Crew, { isOn, mayChoose }: { isOn: boolean; mayChoose: boolean }) {
  const value = isOn ? 'on' : 'off';
  if (mayChoose) await control(url, 'config', { CollapsedThreads: isOn ? 'default_off' : 'default_on' });
  else await control(url, 'config', { CollapsedThreads: isOn ? 'always_on' : 'disabled' });
  for (const person of mayChoose ? people : []) {
    const choice = { user_id: person.id, category: 'display_settings', name: 'collapsed_reply_threads', value };
    // A fault that is still waiting for a request would hit one of the person's own client.
    await control(url, 'as', { user: person.id, method: 'PUT', path: '/users/me/preferences', body: [choice] });
  }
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
