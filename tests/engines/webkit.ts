/** WebKit's GTK port, by WebDriver, on a display of its own. */
import { once } from 'node:events';
import { fileURLToPath } from 'node:url';
import { freePort } from '../hosted_app';
import { type Driver, PATIENCE_MS, startProgram, until } from './driver';
import { startProxy } from './webkit_proxy';

const WINDOW = fileURLToPath(new URL('webkit_window.py', import.meta.url));
const IPHONE = 'Mozilla/5.0 (iPhone; CPU iPhone OS 17_4 like Mac OS X) AppleWebKit/605.1.15 Version/17.4 Safari/604.1';

/** Opens WebKit with an iPhone's user agent, so that the app looks and behaves as on an iPhone. */
export async function openWebKit(profile: string): Promise<Driver> {
  const env = { ...process.env, DISPLAY: await startDisplay(), GDK_BACKEND: 'x11', HOME: profile, NO_AT_BRIDGE: '1' };
  const proxy = await startProxy();
  const port = await freePort();
  startProgram('WebKitWebDriver', [`--port=${port}`], { env });

  const call = callsTo(`http://127.0.0.1:${port}`);
  await until('the driver', () => call('/status'));
  const alwaysMatch = {
    // A script that is sent while its page is being replaced never answers, and holds the driver for this long.
    timeouts: { script: PATIENCE_MS / 4 },
    'webkitgtk:browserOptions': { binary: '/usr/bin/python3', args: [WINDOW, profile, proxy, IPHONE] },
  };
  const { sessionId } = await call<{ sessionId: string }>('/session', { capabilities: { alwaysMatch } });
  const session = `/session/${sessionId}`;
  return {
    pointerType: 'mouse', // the driver has no touch
    goto: (url) => call(`${session}/url`, { url }),
    evaluate: (expression) => call(`${session}/execute/sync`, { script: `return ${expression}`, args: [] }),
    act: (source) => call(`${session}/actions`, { actions: [source] }),
  };
}

/** Starts a display. Xvfb takes a free number, and writes it once the display is ready. */
async function startDisplay() {
  const flags = ['-displayfd', '1', '-nolisten', 'tcp', '-screen', '0', '1280x1024x24'];
  const { stdout } = startProgram('Xvfb', flags, { stdio: ['ignore', 'pipe', 'ignore'] });
  if (!stdout) throw new Error('The display does not start');
  const [number] = await once(stdout, 'data', { signal: AbortSignal.timeout(PATIENCE_MS) });
  return `:${String(number).trim()}`;
}

function callsTo(driver: string) {
  return async <Value>(path: string, body?: object): Promise<Value> => {
    const request = body && { method: 'POST', body: JSON.stringify(body) };
    const response = await fetch(driver + path, { ...request, signal: AbortSignal.timeout(PATIENCE_MS) });
    const { value } = await response.json();
    if (!response.ok) throw new Error(`${path}: ${value.error}: ${value.message}`);
    return value;
  };
}
