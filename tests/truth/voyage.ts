/** People with devices and one without act at random against one server, and connections and requests go wrong. */
import { setTimeout as wait } from 'node:timers/promises';
import { PlainClient } from '../../server/plain_client';
import { type Random, seededRandom } from '../../server/random';
import { doSomething } from './neighbour';
import { askPicture, askStretches, type Picture, type Stretch } from './picture';

export interface Device {
  /** Who holds it. */
  name: string;
  signIn(): Promise<unknown>;
  /** Does the thing of that number; gives what it was. */
  act(random: number): Promise<string>;
  comeBack(): Promise<unknown>;
  lookThrough(): Promise<void>;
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
  name: string;
  stored: unknown;
  true: unknown;
}

const PATIENCE = 12_000;

export async function sail({ url, devices, seed, steps, isCollapsed, isRough }: Voyage, log = (_: string) => {}) {
  const random = seededRandom(seed);
  const control = (action: string, body: unknown) =>
    fetch(`${url}/_control/${action}`, { method: 'POST', body: JSON.stringify(body) });
  await control('config', { CollapsedThreads: isCollapsed ? 'always_on' : 'disabled' });
  await Promise.all(devices.map((device) => device.signIn()));
  const ann = await PlainClient.signIn(url, 'ann');
  const people = await Promise.all(devices.map(({ name }) => PlainClient.signIn(url, name)));
  const ids = people.map(({ id }) => id);

  const actors = [
    async () => `ann ${await doSomething(ann, ids, random)}`,
    ...devices.map((device, at) => async () => `${device.name}${at} ${await device.act(random())}`),
  ];
  const busy = actors.map(() => Promise.resolve());
  for (let step = 0; step < steps; step++) {
    const at = random() < 0.5 ? 0 : Math.floor(random() * actors.length);
    busy[at] = busy[at]?.then(async () => log(`${step} ${await actors[at]?.()}`)) ?? Promise.resolve();
    if (random() < 0.06) log(`${step} ${await makeTrouble(control, random, isRough)}`);
    await wait(random() * 40);
  }
  await Promise.all(busy);
  await control('calm', {});
  if (isRough) await control('sockets', { action: 'forget' });
  await Promise.all(devices.map((device) => device.comeBack()));
  log('calm');

  const pictures = await settle(async () => {
    const differences = devices.map(async (device, at) => {
      const person = people[at] ?? ann;
      const [stored, truth] = [await device.readPicture(), await askPicture(person, isCollapsed)];
      return { name: `${device.name}${at}`, stored, true: truth };
    });
    return Promise.all(differences);
  });
  if (pictures.length) return pictures;
  return settle(async () => {
    await Promise.all(devices.map((device) => device.lookThrough()));
    const differences = devices.map(async (device, at) => {
      const stored = await device.readStretches();
      return { name: `${device.name}${at}`, stored, true: await askStretches(people[at] ?? ann, stored, isCollapsed) };
    });
    return Promise.all(differences);
  });
}

/** Compares until nothing differs, or for too long. */
async function settle(compare: () => Promise<Difference[]>): Promise<Difference[]> {
  const end = Date.now() + PATIENCE;
  for (;;) {
    const differences = await compare();
    const left = differences.filter((one) => JSON.stringify(one.stored) !== JSON.stringify(one.true));
    if (!left.length || Date.now() > end) return left;
    await wait(300);
  }
}

type Control = (action: string, body: unknown) => Promise<unknown>;

async function makeTrouble(control: Control, random: Random, isRough: boolean): Promise<string> {
  if (isRough && random() < 0.6) {
    const [status, drop, delay] = [
      [500, false, 0],
      [200, true, 0],
      [0, false, 400],
    ][Math.floor(random() * 3)] as [number, boolean, number];
    const fault = { method: 'GET|POST|PUT|DELETE', path: '^/api', delay, drop, times: 1 + Math.floor(random() * 4) };
    await control('fault', status === 500 ? { ...fault, status } : fault);
    return `fault ${JSON.stringify(fault)} ${status}`;
  }
  const action = ['drop', 'pause', 'resume', 'forget'][Math.floor(random() * 4)];
  const user = random() < 0.5 ? 'bob' : undefined;
  await control('sockets', { action, user });
  return `sockets ${action} ${user}`;
}
