import { type BrowserContext, type BrowserContextOptions, chromium, type Locator, type ViewportSize } from 'playwright';
import { launchOptions } from '../scripts/set_up.mjs';

/** Chromium's flags for a microphone that beeps and needs no asking, and for calls on a machine without a network. */
export const FAKE_MEDIA = [
  '--use-fake-device-for-media-stream',
  '--use-fake-ui-for-media-stream',
  '--allow-loopback-in-peer-connection',
  '--autoplay-policy=no-user-gesture-required',
];

/** What somebody has set on a device, apart from what most people have. */
interface Device {
  context?: BrowserContextOptions;
  /** Flags of Chromium. */
  args?: string[];
  /** How many minutes the clock is ahead. That of workers is always right. */
  minutesAhead?: number;
}

/**
 * The devices that journeys run on. Each journey names one of them where it opens its browser, so that together they
 * meet them all. To see how a journey does on another one, run it with `DEVICE=pageZoom`.
 */
export const DEVICES = {
  usual: {},
  reducedMotion: { context: { reducedMotion: 'reduce' } },
  forcedColors: { context: { forcedColors: 'active' } },
  moreContrast: { context: { contrast: 'more' } },
  dark: { context: { colorScheme: 'dark' } },
  narrowWindow: { context: { viewport: { width: 320, height: 640 } } },
  lowWindow: { context: { viewport: { width: 740, height: 360 } } },
  /** Texts at 130 %. */
  largeText: { args: ['--blink-settings=defaultFontSize=21'] },
  /** The usual window at 150 %. */
  pageZoom: { context: { viewport: { width: 260, height: 563 }, deviceScaleFactor: 1.5 } },
  mouse: { context: { hasTouch: false } },
  timeZone: { context: { timezoneId: 'Pacific/Chatham' } },
  clockAhead: { minutesAhead: 10 },
  clockBehind: { minutesAhead: -10 },
  notificationsDenied: { context: { permissions: [] } },
} satisfies Record<string, Device>;

export type DeviceName = keyof typeof DEVICES;

/** How long a page may take for what a test waits for, in milliseconds. A busy machine starts the app slowly. */
const PATIENCE = 90_000;

interface BrowserNeeds {
  /** The folder of a profile that outlives the browser. */
  profile?: string;
  microphone?: boolean;
  viewport?: ViewportSize | undefined;
}

/** The window is that of a phone, unless another `viewport` is given or the device has its own. */
export async function openBrowserOn(
  name: DeviceName,
  { profile = '', microphone = false, viewport = { width: 390, height: 844 } }: BrowserNeeds,
) {
  const device = findDevice(process.env.DEVICE ?? name);
  const context = await chromium.launchPersistentContext(profile, {
    ...launchOptions([...(microphone ? FAKE_MEDIA : []), ...(device.args ?? [])]),
    hasTouch: true,
    viewport,
    ...device.context,
    permissions: [...(microphone ? ['microphone'] : []), ...(device.context?.permissions ?? ['notifications'])],
  });
  context.setDefaultTimeout(PATIENCE);
  if (device.minutesAhead) await context.addInitScript(moveClock, device.minutesAhead * 60_000);
  const page = context.pages()[0] ?? (await context.newPage());
  if (device.context?.hasTouch === false) withMouse.add(context);
  letMiceClick(page.locator('html'));
  return { context, page };
}

function findDevice(name: string): Device {
  const device = new Map<string, Device>(Object.entries(DEVICES)).get(name);
  if (!device) throw new Error(`DEVICE is "${name}", but has to be one of ${Object.keys(DEVICES).join(', ')}`);
  return device;
}

const withMouse = new WeakSet<BrowserContext>();
let doMiceClick = false;

/** From now on `tap()` clicks where there is a mouse instead of a finger. */
function letMiceClick(anyLocator: Locator) {
  if (doMiceClick) return;
  doMiceClick = true;
  const everyLocator: Locator = Object.getPrototypeOf(anyLocator);
  const { tap } = everyLocator;
  everyLocator.tap = function (this: Locator, options) {
    return withMouse.has(this.page().context()) ? this.click(options) : tap.call(this, options);
  };
}

/** Runs in the page. */
function moveClock(byMs: number) {
  const { now } = Date;
  Date.now = () => now() + byMs;
  globalThis.Date = new Proxy(Date, {
    construct: (date, values, target) => Reflect.construct(date, values.length ? values : [date.now()], target),
  });
}
