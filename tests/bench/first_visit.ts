/*
 * Compares two first visits in Chromium, each with a new profile and through a slow line of its
 * own. In each round the app goes first, since the bytes it has loaded set the size of the bare
 * page. The result is the median time of the app divided by that of the bare page.
 */
import { randomBytes } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import http, { type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium } from 'playwright';
import { Host } from '../../host/host';
import { launchOptions } from '../../scripts/set_up.mjs';
import { type Measure, median } from './measure';
import { openSlowLine } from './slow_line';

const ROUNDS = 5;

/** The time until a field can be used, with an empty profile, against a page that loads as many bytes in one script. */
export const firstVisit: Measure = {
  aim: 1.3,
  unit: '',
  async take() {
    const times = { app: [] as number[], bare: [] as number[] };
    for (let round = 0; round < ROUNDS; round++) {
      const app = await behindSlowLine(
        (origin) => new Host({ origins: [origin], servers: [], anyPublic: false, files: 'build/test' }).request,
        visit,
      );
      const bare = await behindSlowLine(() => barePage(app.bytes), visit);
      times.app.push(app.time);
      times.bare.push(bare.time);
    }
    return median(times.app) / median(times.bare);
  },
};

/**
 * The origin holds the line's port, and the line needs the server's. So the server listens first,
 * and gets its listener once the origin is known.
 */
async function behindSlowLine<T>(answer: (origin: string) => RequestListener, work: (origin: string) => Promise<T>) {
  const server = http.createServer();
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const line = await openSlowLine((server.address() as AddressInfo).port);
  const origin = `http://localhost:${line.port}`;
  server.on('request', answer(origin));
  try {
    return await work(origin);
  } finally {
    line.close();
    // `close` alone would wait for connections that the browser keeps open.
    server.close().closeAllConnections();
  }
}

/** Gives the time in ms, and the bytes that the page itself has asked for until then. */
async function visit(origin: string) {
  const profile = mkdtempSync(join(tmpdir(), 'visit-'));
  const context = await chromium.launchPersistentContext(profile, {
    ...launchOptions(),
    viewport: { width: 390, height: 844 },
  });
  const [page = await context.newPage()] = context.pages();
  try {
    // Returns as soon as the answer begins, so that the polling below doesn't start late.
    await page.goto(origin, { waitUntil: 'commit' });
    const isUsable = () => {
      const field = document.querySelector('input');
      return field?.checkVisibility({ checkOpacity: true }) && !field.closest('[inert]');
    };
    await page.waitForFunction(isUsable, null, { polling: 'raf', timeout: 60_000 });
    return await page.evaluate(() => {
      const loaded = performance.getEntriesByType('resource') as PerformanceResourceTiming[];
      // Files with `sqlite` in their name count as 0, so the bare page doesn't make up for them.
      const sizes = loaded.map(({ name, transferSize }) => (name.includes('sqlite') ? 0 : transferSize));
      // The page's clock starts with its navigation, so the browser's launch isn't in the time.
      return { time: performance.now(), bytes: sizes.reduce((sum, size) => sum + size, 0) };
    });
  } finally {
    await context.close();
    rmSync(profile, { recursive: true });
  }
}

function barePage(bytes: number): RequestListener {
  // Each random byte becomes two hex digits: 1000 bytes need 500. They stand in a script comment,
  // which is loaded but does nothing.
  const padding = randomBytes(bytes / 2).toString('hex');
  return ({ url }, response) => {
    const isScript = url === '/script.js';
    response.setHeader('content-type', isScript ? 'text/javascript' : 'text/html');
    response.end(
      isScript
        ? `document.body.append(document.createElement('input')); // ${padding}`
        : '<!doctype html><body><script src="/script.js"></script>',
    );
  };
}
