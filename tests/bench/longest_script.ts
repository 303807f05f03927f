import type { Page } from 'playwright';

interface TraceEvent {
  name: string;
  pid: number;
  tid: number;
  args: { name?: string };
  /** The time that the thread ran, in microseconds. */
  tdur?: number;
}

/** The longest run of script in the page while the work goes on, in ms. Other programs' time isn't counted. */
export const measureLongestScript = (page: Page, work: () => Promise<unknown>) =>
  measureLongest(page, work, { category: 'v8.execute', name: 'RunMicrotasks' });

/** The same for whole tasks, with their layout and paint. */
export const measureLongestTask = (page: Page, work: () => Promise<unknown>) =>
  measureLongest(page, work, { category: 'toplevel', name: 'ThreadControllerImpl::RunTask' });

async function measureLongest(page: Page, work: () => Promise<unknown>, kind: { category: string; name: string }) {
  const device = await page.context().newCDPSession(page);
  const events: TraceEvent[] = [];
  device.on('Tracing.dataCollected', ({ value }) => events.push(...(value as unknown as TraceEvent[])));
  const traceConfig = { includedCategories: [kind.category, '__metadata'] };
  await device.send('Tracing.start', { transferMode: 'ReportEvents', traceConfig });
  await work();
  const complete = new Promise((resolve) => device.once('Tracing.tracingComplete', resolve));
  await device.send('Tracing.end');
  await complete;

  const threadOf = ({ pid, tid }: TraceEvent) => `${pid} ${tid}`;
  const isMain = ({ name, args }: TraceEvent) => name === 'thread_name' && args.name === 'CrRendererMain';
  const main = new Set(events.filter(isMain).map(threadOf));
  const runs = events.filter((event) => event.name === kind.name && main.has(threadOf(event)));
  if (!runs.length) throw new Error(`The trace has no ${kind.name}`);
  return runs.reduce((longest, { tdur = 0 }) => Math.max(longest, tdur), 0) / 1000;
}
