import type { AddressInfo } from 'node:net';
import { ChatServer } from '@server/chat_server';
import { openHostedDevice } from './hosted_device';
import { type Difference, sail, type Voyage } from './voyage';

const MARKS = { stored: '+', true: '-' };

/** A chat server for voyages, each of which begins with the seed's data and with new devices. */
export async function openHarbour() {
  const server = new ChatServer('secret', { control: true }).createServer();
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  return {
    /** Gives the diary, and what the stores hold wrongly ("+") or lack ("-"). */
    async sail(seed: number, steps: number) {
      const diary: string[] = [];
      await fetch(`${url}/_control/reset`, { method: 'POST' });
      const people = seed & 1 ? ['bob', 'cleo'] : ['bob', 'bob'];
      const devices = await Promise.all(
        people.map((name, at) => {
          const log = (line: string) => diary.push(`    ${name}${at} ${line}`);
          return openHostedDevice(url, name, { device: at ? 'clockBehind' : 'clockAhead', log });
        }),
      );
      const voyage: Voyage = {
        url,
        devices,
        seed,
        steps,
        startsCollapsed: Boolean(seed & 2),
        isRough: Boolean(seed & 4),
      };
      try {
        const differences = await sail(voyage, (line) => diary.push(line));
        return { diary, differences: differences.flatMap(describe) };
      } finally {
        await Promise.all(devices.map((device) => device.close()));
      }
    },

    close: () => server.close().closeAllConnections(),
  };
}

function describe({ name, ...pictures }: Difference): string[] {
  const lines = { stored: linesOf(pictures.stored), true: linesOf(pictures.true) };
  const found = (['stored', 'true'] as const).flatMap((side) => {
    const others = new Set(lines[side === 'stored' ? 'true' : 'stored']);
    return lines[side].flatMap((line) => (others.has(line) ? [] : `${name} ${MARKS[side]} ${line}`));
  });
  return found.length ? found : [`${name} has another order`];
}

/** The texts in a value, each with the keys that lead to it. Places in lists are left out. */
function linesOf(value: unknown, path = ''): string[] {
  if (typeof value !== 'object' || value === null) return [`${path}${value}`];
  const isList = Array.isArray(value);
  return Object.entries(value).flatMap(([key, inner]) => linesOf(inner, isList ? path : `${path}${key} `));
}
