import net, { type AddressInfo } from 'node:net';
import { setTimeout as wait } from 'node:timers/promises';

const ROUND_TRIP_MS = 150;
/** 1.6 Mbit/s. */
const BYTES_PER_MS = 200;
/** The connections take turns after so many bytes. */
const PIECE = 8192;

/** Puts a server of this machine behind a phone's slow line. Gives the port at its near end. */
export async function openSlowLine(port: number) {
  let freeAt = 0;
  const end = net.createServer((browser) => {
    const server = net.connect(port, '127.0.0.1');
    const readyAt = Date.now() + ROUND_TRIP_MS;
    browser.on('data', (data) => {
      const arrival = Math.max(readyAt, Date.now()) + ROUND_TRIP_MS;
      setTimeout(() => server.write(data), arrival - Date.now());
    });
    browser.on('error', () => server.destroy()).on('close', () => server.destroy());
    carry(server, browser).catch(() => browser.destroy());
  });

  async function carry(server: net.Socket, browser: net.Socket) {
    for await (const data of server as AsyncIterable<Buffer>) {
      for (let from = 0; from < data.length; from += PIECE) {
        const piece = data.subarray(from, from + PIECE);
        freeAt = Math.max(freeAt, Date.now()) + piece.length / BYTES_PER_MS;
        await wait(freeAt - Date.now());
        browser.write(piece);
      }
    }
    browser.end();
  }

  await new Promise<void>((resolve) => end.listen(0, '127.0.0.1', resolve));
  return { port: (end.address() as AddressInfo).port, close: () => end.close() };
}
