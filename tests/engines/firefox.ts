/** Firefox, by WebDriver BiDi. */
import { EventEmitter, once } from 'node:events';
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { WebSocket } from 'ws';
import { type Driver, PATIENCE_MS, startProgram, until } from './driver';

/** Firefox calls home unless it has a proxy. This one doesn't exist. Loopback never goes through a proxy. */
const PREFERENCES = {
  'network.proxy.type': 1,
  'network.proxy.socks': '127.0.0.1',
  'network.proxy.socks_port': 9,
  'network.proxy.allow_bypass': false,
  'network.proxy.failover_direct': false,
  'dom.w3c_touch_events.enabled': 1,
};

/**
 * The answer to `script.evaluate`. A script that throws still gets an answer, with
 * `exceptionDetails`, so `evaluate` has to look for them itself.
 */
interface Evaluated {
  result: { value: string };
  exceptionDetails?: { text: string };
}

/**
 * Writes the preferences before the start, since Firefox reads `user.js` only then. All later work
 * happens in one new tab, which the calls name by its `context`.
 */
export async function openFirefox(profile: string): Promise<Driver> {
  const lines = Object.entries(PREFERENCES).map(([name, value]) => `user_pref("${name}", ${JSON.stringify(value)});`);
  await writeFile(join(profile, 'user.js'), lines.join('\n'));
  const flags = ['--headless', '--no-remote', '--profile', profile, '--remote-debugging-port=0'];
  startProgram('firefox-esr', flags, { env: { ...process.env, HOME: profile } });

  // Until Firefox has written its port and listens there, `connect` fails and `until` calls it
  // again.
  const call = callsOver(await until('Firefox', () => connect(profile)));
  await call('session.new', { capabilities: {} });
  const { context } = await call<{ context: string }>('browsingContext.create', { type: 'tab' });
  await call('browsingContext.setViewport', { context, viewport: { width: 390, height: 844 } });
  return {
    pointerType: 'touch',
    // With `interactive` the answer comes once the document is parsed, without waiting for its
    // pictures.
    goto: (url) => call('browsingContext.navigate', { context, url, wait: 'interactive' }),
    async evaluate(expression) {
      const answer = await call<Evaluated>('script.evaluate', { expression, target: { context }, awaitPromise: true });
      if (answer.exceptionDetails) throw new Error(answer.exceptionDetails.text);
      return answer.result.value;
    },
    act: (source) => call('input.performActions', { context, actions: [source] }),
  };
}

/** Connects to Firefox, which writes into its profile the port that it has taken. */
async function connect(profile: string) {
  const { ws_host, ws_port } = JSON.parse(await readFile(join(profile, 'WebDriverBiDiServer.json'), 'utf8'));
  const socket = new WebSocket(`ws://${ws_host}:${ws_port}/session`);
  await once(socket, 'open');
  return socket;
}

/**
 * Makes a function that sends a command and waits for its answer. Answers may come in another
 * order than the commands, so each is emitted under its id: the one to command 2 as the event "2".
 * Messages without an id are emitted as "undefined", for which nobody waits.
 */
function callsOver(socket: WebSocket) {
  const answers = new EventEmitter();
  let lastId = 0;
  socket.on('error', () => {}); // the waiting call fails by its time-out
  socket.on('message', (text) => {
    const answer = JSON.parse(String(text));
    answers.emit(String(answer.id), answer);
  });
  return async <Result>(method: string, params: object): Promise<Result> => {
    const id = ++lastId;
    socket.send(JSON.stringify({ id, method, params }));
    // `once` starts to listen in the same turn as `send`, before a message can be handled, so no
    // answer is missed.
    const [{ result, error, message }] = await once(answers, String(id), { signal: AbortSignal.timeout(PATIENCE_MS) });
    if (error) throw new Error(`${method}: ${error}: ${message}`);
    return result;
  };
}
