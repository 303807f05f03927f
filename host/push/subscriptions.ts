import { mkdirSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { generateVAPIDKeys, type VapidKeys } from 'web-push';
import { deviceOfSendingId, readSendingId } from './device_id';
import { type Fields, isObject, parseObject } from './json';

/** Of one user. */
const MOST_DEVICES = 500;
const KEEP_MS = 90 * 86_400_000;
const DEVICE_FILE = /^[0-9a-f]{32}\.json$/;

/** How a device is reached while its app is closed. */
export interface Subscription {
  endpoint: string;
  keys: { auth: string; p256dh: string };
  /** The servers that the device is signed in to. `remindAt` is when to remind of the session's end. */
  senders: { id: string; remindAt?: number }[];
  renewedAt: number;
  /** Who has proved a session at the device. Files of former versions lack it. */
  user?: string;
}

/** Subscriptions and the host's keys, which outlive a restart: one small file for each, that only the owner reads. */
export class Subscriptions {
  readonly #folder: string;
  readonly #devices = new Map<string, Subscription>();
  #keys?: VapidKeys;

  constructor(folder: string) {
    this.#folder = folder;
    for (const file of listFiles(folder).filter((name) => DEVICE_FILE.test(name))) {
      const device = file.replace('.json', '');
      const stored = this.#read(device);
      const subscription = stored && readSubscription(device, stored, Number(stored.renewedAt));
      if (!subscription) continue;
      const user = typeof stored.user === 'string' ? stored.user : undefined;
      this.#devices.set(device, { ...subscription, user });
    }
  }

  /**
   * The host's keys for Web Push, made when they are first needed. With new ones every app subscribes anew at its next
   * start.
   */
  get keys(): VapidKeys {
    if (this.#keys) return this.#keys;
    const { publicKey, privateKey } = this.#read('keys') ?? {};
    const areStored = typeof publicKey === 'string' && typeof privateKey === 'string';
    const keys = areStored ? { publicKey, privateKey } : generateVAPIDKeys();
    if (!areStored) this.#write('keys', keys);
    this.#keys = keys;
    return keys;
  }

  get = (device: string) => this.#devices.get(device);

  /** Stores a subscription. Of a user with too many, the one that was renewed longest ago makes room. */
  set(device: string, subscription: Subscription) {
    const { user } = subscription;
    const others = [...this.#devices].filter(([name, other]) => user && other.user === user && name !== device);
    const [oldest] = others.sort(([, one], [, other]) => one.renewedAt - other.renewedAt);
    if (oldest && others.length >= MOST_DEVICES) this.remove(oldest[0]);
    this.#store(device, subscription);
  }

  remove(device: string) {
    if (this.#devices.delete(device)) rmSync(this.#path(device), { force: true });
  }

  /**
   * Removes old subscriptions. For each other device with a session that has ended, so that a reminder is due, gives that
   * sending id and forgets the reminder. Whoever asks can pause after each device.
   */
  *sweep(): Generator<string | undefined> {
    for (const [device, subscription] of this.#devices) {
      const now = Date.now();
      const { renewedAt, senders } = subscription;
      const due = senders.find(({ remindAt = Infinity }) => remindAt <= now);
      if (!(renewedAt > now - KEEP_MS)) this.remove(device);
      else if (due) {
        const rest = senders.map((sender) => (sender === due ? { id: due.id } : sender));
        this.#store(device, { ...subscription, senders: rest });
      }
      yield due?.id;
    }
  }

  #store(device: string, subscription: Subscription) {
    this.#write(device, subscription);
    this.#devices.set(device, subscription);
  }

  #path = (name: string) => join(this.#folder, `${name}.json`);

  #read(name: string) {
    return unlessMissing(() => parseObject(readFileSync(this.#path(name), 'utf8')));
  }

  #write(name: string, value: object) {
    const path = this.#path(name);
    mkdirSync(this.#folder, { recursive: true, mode: 0o700 });
    writeFileSync(`${path}.new`, JSON.stringify(value), { mode: 0o600 });
    renameSync(`${path}.new`, path);
  }
}

/** Reads a subscription. Gives undefined when a part is missing, and leaves out sending ids of other devices. */
export function readSubscription(device: string, fields: Fields, renewedAt: number): Subscription | undefined {
  const { endpoint, keys, senders } = fields;
  const { auth, p256dh } = isObject(keys) ? keys : {};
  if (typeof endpoint !== 'string' || typeof auth !== 'string' || typeof p256dh !== 'string') return undefined;
  if (!Array.isArray(senders)) return undefined;
  const own = senders.filter(isObject).flatMap(({ id: value, remindAt }) => {
    const id = readSendingId(value);
    if (!id || deviceOfSendingId(id) !== device) return [];
    return typeof remindAt === 'number' ? { id, remindAt } : { id };
  });
  return { endpoint, keys: { auth, p256dh }, senders: own, renewedAt };
}

const listFiles = (folder: string) => unlessMissing(() => readdirSync(folder)) ?? [];

function unlessMissing<T>(read: () => T): T | undefined {
  try {
    return read();
  } catch (error) {
    if (isObject(error) && error.code === 'ENOENT') return undefined;
    throw error;
  }
}
