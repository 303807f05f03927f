import http from 'node:http';
import { mkdtempSync, rmSync } from 'node:fs';
import type { AddressInfo } from 'node:net';
import { chromium } from 'playwright';
import { Host } from '../../host/host';
import { launchOptions } from '../../scripts/set_up.mjs';
import { openSlowLine } from './slow_line';
export async function run() {
  const server = http.createServer();
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const line = await openSlowLine((server.address() as AddressInfo).port);
  const origin = `http://localhost:${line.port}`;
  const answer = new Host({ origins: [origin], servers: [], anyPublic: false, files: 'build/app' }).request;
  const t0: Record<string, number> = {};
  let begin = 0;
  server.on('request', (q, r) => { const at = Date.now() - begin; r.on('close', () => {}); console.log('asked', at, q.url?.slice(0, 60), q.headers['sec-fetch-dest']); answer(q, r); });
  const profile = mkdtempSync('/tmp/film/visit-');
  const context = await chromium.launchPersistentContext(profile, { ...launchOptions(), viewport: { width: 390, height: 844 } });
  const page = context.pages()[0]!;
  begin = Date.now();
  await page.addInitScript(() => { const o = new PerformanceObserver((l) => { for (const e of l.getEntries()) console.log('PAINT', e.name, Math.round(e.startTime)); }); o.observe({ type: 'paint', buffered: true }); });
  page.on('console', (m) => console.log(m.text()));
  await page.goto(origin, { waitUntil: 'commit' });
  await page.waitForFunction(() => { const f = document.querySelector('input'); return f?.checkVisibility({ checkOpacity: true }) && !f.closest('[inert]'); }, null, { polling: 'raf', timeout: 60000 });
  console.log('USABLE', Date.now() - begin, await page.evaluate(() => Math.round(performance.now())));
  console.log(await page.evaluate(() => (performance.getEntriesByType('resource') as PerformanceResourceTiming[]).map((r) => [Math.round(r.startTime), Math.round(r.responseEnd), r.transferSize, r.name.slice(22, 80)].join(' ')).join('\n')));
  await context.close(); line.close(); server.close().closeAllConnections(); rmSync(profile, { recursive: true, force: true });
}
