import type { ServerResponse } from 'node:http';

/** How long a device without a stream is remembered: enough for a reload, and for a short loss of the connection. */
const KEEP_MS = 5 * 60_000;
const BEAT_MS = 25_000;

export interface StreamLimits {
  /** The most bytes that one device may leave unread. `totalBytes` is the limit for all together. */
  deviceBytes: number;
  totalBytes: number;
}

const LIMITS: StreamLimits = { deviceBytes: 256 * 1024, totalBytes: 32 * 1024 * 1024 };

interface Device {
  /** Who has proved a session here since the host began to remember the device. */
  user?: string;
  stream?: ServerResponse;
  waiting: Buffer[];
  waitingBytes: number;
  forget?: NodeJS.Timeout;
}

/** The streams to running apps, with one message a line. Messages for an app that has just left wait for it. */
export class Streams {
  readonly #devices = new Map<string, Device>();
  readonly #limits: StreamLimits;

  constructor(limits: Partial<StreamLimits> = {}) {
    this.#limits = { ...LIMITS, ...limits };
  }

  userOf = (name: string) => this.#devices.get(name)?.user;

  /** Remembers a device where this user has proved a session. Messages wait for its stream. */
  admit(name: string, user: string) {
    const device = this.#remember(name);
    device.user = user;
    if (!device.stream) this.#forgetLater(name, device);
  }

  /** Opens a device's stream, in place of its earlier one. */
  open(name: string, response: ServerResponse) {
    const device = this.#remember(name);
    const { stream: earlier, waiting } = device;
    clearTimeout(device.forget);
    Object.assign(device, { stream: response, waiting: [], waitingBytes: 0 });
    earlier?.destroy();
    response.writeHead(200, { 'content-type': 'application/x-ndjson', 'cache-control': 'no-store' });
    response.write(Buffer.concat([Buffer.from('\n'), ...waiting]));
    const beat = setInterval(() => response.write('\n'), BEAT_MS);
    response.on('close', () => {
      clearInterval(beat);
      if (device.stream === response) this.#hangUp(name, device);
    });
  }

  isOpen = (name: string) => Boolean(this.#devices.get(name)?.stream);

  /**
   * Sends a message. Without a stream it waits, and the oldest waiting ones make room for it. Gives false for an
   * unknown device.
   */
  send(name: string, message: object): boolean {
    const device = this.#devices.get(name);
    if (!device) return false;
    const line = Buffer.from(`${JSON.stringify(message)}\n`);
    if (device.stream && unread(device) > this.#limits.deviceBytes) this.#hangUp(name, device);
    if (!device.stream || unread(device)) this.#holdTotal(); // before this line, or whoever reads might have most unread
    if (device.stream) device.stream.write(line);
    else this.#keep(device, line);
    return true;
  }

  #remember(name: string) {
    const device: Device = this.#devices.get(name) ?? { waiting: [], waitingBytes: 0 };
    this.#devices.set(name, device);
    return device;
  }

  #keep(device: Device, line: Buffer) {
    device.waiting.push(line);
    device.waitingBytes += line.length;
    while (device.waitingBytes > this.#limits.deviceBytes) device.waitingBytes -= device.waiting.shift()?.length ?? 0;
  }

  /**
   * When too much is unread, removes the device that has most of it, so that a flood for some devices costs the others
   * nothing.
   */
  #holdTotal() {
    let total = 0;
    let fullest = { name: '', bytes: 0 };
    for (const [name, device] of this.#devices) {
      const bytes = unread(device);
      total += bytes;
      if (bytes > fullest.bytes) fullest = { name, bytes };
    }
    if (total > this.#limits.totalBytes) this.#remove(fullest.name);
  }

  #hangUp(name: string, device: Device) {
    endStream(device);
    this.#forgetLater(name, device);
  }

  #forgetLater(name: string, device: Device) {
    clearTimeout(device.forget);
    device.forget = setTimeout(() => this.#remove(name), KEEP_MS).unref();
  }

  #remove(name: string) {
    const device = this.#devices.get(name);
    if (!device) return;
    clearTimeout(device.forget);
    endStream(device);
    this.#devices.delete(name);
  }
}

const unread = ({ stream, waitingBytes }: Device) => waitingBytes + (stream?.writableLength ?? 0);

function endStream(device: Device) {
  const { stream } = device;
  device.stream = undefined;
  stream?.destroy();
}
