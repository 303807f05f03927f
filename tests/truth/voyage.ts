/** People with devices and one without act at random against one server, while connections and requests go wrong. */
import { setTimeout as wait } from 'node:timers/promises';
import { isDeepStrictEqual } from 'node:util';
import { type Random, seededRandom } from '@server/seed/random';
import { PlainClient } from '@server/testing/plain_client';
import { doSomething } from './neighbour';
import { askPicture, askStretches, type Picture, type Stretch } from './picture';

export interface Device {
  /** Who holds it. */
  name: string;
  signIn(): Promise<unknown>;
  /** Does the thing of that number; gives what it was. */
  act(number: number): Promise<string>;
  comeBack(): Promise<unknown>;
  lookThrough(): Promise<unknown>;
  readPicture(): Promise<Picture>;
  readStretches(): Promise<Stretch[]>;
}

export interface Voyage {
  url: string;
  devices: Device[];
  seed: number;
  steps: number;
  isCollapsed: boolean;
  /** Requests fail as well. */
  isRough: boolean;
}

export interface Difference {
  /** The device's. */
  name: string;
  stored: unknown;
  true: unknown;
}

type Control = (action: string, body: object) => Promise<unknown>;
type Log = (line: string) => void;

/** How long a store may take to come true. */
const PATIENCE = 20_000;
/** Between two steps, at most. */
const PAUSE = 40;

/** Gives what the stores hold in the end, where the server says something else. */
export async function sail(voyage: Voyage, log: Log): Promise<Difference[]> {
  const { url, devices, isCollapsed, isRough } = voyage;
  const control: Control = (action, body) =>
    fetch(`${url}/_control/${action}`, { method: 'POST', body: JSON.stringify(body) });
  await control('config', { CollapsedThreads: isCollapsed ? 'always_on' : 'disabled' });
  await Promise.all(devices.map((device) => device.signIn()));
  const people = await Promise.all(devices.map(({ name }) => PlainClient.signIn(url, name)));

  await act(voyage, people, control, log);
  await control('calm', {});
  // What requests that failed have left untrue, the next load of everything mends.
  if (isRough) await control('sockets', { action: 'forget' });
  await Promise.all(devices.map((device) => device.comeBack()));
  log('calm');

  const untrue = await compare(devices, people, {
    read: (device) => device.readPicture(),
    ask: (person) => askPicture(person, isCollapsed),
  });
  if (untrue.length) return untrue;
  return compare(devices, people, {
    async read(device) {
      await device.lookThrough();
      return device.readStretches();
    },
    ask: (person, stretches) => askStretches(person, stretches, isCollapsed),
  });
}

/** Everybody does one thing after another, but nobody waits for the others. */
async function act({ url, devices, seed, steps, isRough }: Voyage, people: PlainClient[], control: Control, log: Log) {
  const random = seededRandom(seed);
  const ann = await PlainClient.signIn(url, 'ann');
  const ids = people.map(({ id }) => id);
  const actors = [
    async (number: number) => `ann ${await doSomething(ann, ids, seededRandom(number * 2 ** 32))}`,
    ...devices.map((device, at) => async (number: number) => `${device.name}${at} ${await device.act(number)}`),
  ];
  const done = actors.map(() => Promise.resolve());
  for (let step = 0; step < steps; step++) {
    const at = random() < 0.5 ? 0 : Math.floor(random() * actors.length);
    const number = random();
    done[at] = Promise.resolve(done[at]).then(async () => log(`${step} ${await actors[at]?.(number)}`));
    if (random() < 0.06) log(`${step} ${await makeTrouble(control, random, isRough)}`);
    await wait(random() * PAUSE);
  }
  await Promise.all(done);
}

async function makeTrouble(control: Control, random: Random, isRough: boolean): Promise<string> {
  const pick = <Entry>(list: readonly Entry[]) => list[Math.floor(random() * list.length)];
  const [action, trouble] =
    isRough && random() < 0.6
      ? ['fault', { ...pick([{ status: 500 }, { drop: true }, { delay: 400 }]), times: pick([1, 2, 3, 4]) }]
      : ['sockets', { action: pick(['drop', 'pause', 'resume', 'forget']), user: pick(['bob', undefined]) }];
  await control(action, { method: '.', path: '^/api', ...trouble });
  return `${action} ${JSON.stringify(trouble)}`;
}

interface Comparison<T> {
  read(device: Device): Promise<T>;
  ask(person: PlainClient, stored: T): Promise<T>;
}

/** Until nothing differs, or for too long. */
async function compare<T>(devices: Device[], people: PlainClient[], { read, ask }: Comparison<T>) {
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
