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
export async function measureLongestScript(page: Page, work: () => Promise<unknown>): Promise<number> {
  const device = await page.context().newCDPSession(page);
  const events: TraceEvent[] = [];
  device.on('Tracing.dataCollected', ({ value }) => events.push(...(value as unknown as TraceEvent[])));
  const traceConfig = { includedCategories: ['v8.execute', '__metadata'] };
  await device.send('Tracing.start', { transferMode: 'ReportEvents', traceConfig });
  await work();
  const complete = new Promise((resolve) => device.once('Tracing.tracingComplete', resolve));
  await device.send('Tracing.end');
  await complete;

  const threadOf = ({ pid, tid }: TraceEvent) => `${pid} ${tid}`;
  const isMain = ({ name, args }: TraceEvent) => name === 'thread_name' && args.name === 'CrRendererMain';
  const main = new Set(events.filter(isMain).map(threadOf));
  const scripts = events.filter((event) => event.name === 'RunMicrotasks' && main.has(threadOf(event)));
  return Math.max(...scripts.map(({ tdur = 0 }) => tdur)) / 1000;
}
