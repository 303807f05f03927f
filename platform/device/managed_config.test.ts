/*
 * Plays the host through a fake `fetch` and the device's storage through the map `stored`. Unless
 * a test queues an answer, `fetch` rejects as if offline. `restart` clears what the module holds
 * in memory but leaves `stored`, so settings that survive it were read back from there.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { addManagedConfigListener, getManagedConfig, getStoredConfig, resetManagedConfig } from './managed_config';

vi.mock('@platform/react_native/app_state');

const LOCK = { inAppPinCode: 'true' };
const answers = vi.fn<() => Promise<Response>>();
const stored = new Map<string, string>();

const ofHost = (body: unknown) => Response.json(body, { headers: { 'managed-settings': 'host' } });

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('fetch', answers.mockReset().mockRejectedValue(new TypeError('offline')));
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
  });
});
afterEach(() => {
  resetManagedConfig();
  stored.clear();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** Starts the app once more, with what the last start has stored. */
async function restart(answer: Response) {
  // Without this the first try would count as done, and the new answer would never be fetched.
  resetManagedConfig();
  answers.mockResolvedValueOnce(answer);
  return getManagedConfig();
}

test.each([
  ['a gateway’s answer', () => Response.json({ error: 'login required' })],
  ['a gateway’s empty record', () => Response.json({})],
  ['a failure', () => new Response('{}', { status: 502, headers: { 'managed-settings': 'host' } })],
  ['an answer that is no record', () => ofHost(null)],
])('%s changes nothing, while the host’s own {} lifts all', async (_, foreign) => {
  // The number 5 is kept as the text "5", and the null is left out.
  await restart(ofHost({ ...LOCK, timeout: 5, vendor: null }));
  expect(await restart(foreign())).toEqual({ ...LOCK, timeout: '5' });
  expect(await restart(ofHost({}))).toEqual({});
});

test.each([
  ['answer', () => answers.mockResolvedValueOnce(Response.json({ error: 'login required' }))],
  ['redirect to a login elsewhere', () => answers.mockRejectedValueOnce(new TypeError('Failed to fetch'))],
])('a gateway’s %s that the browser has kept doesn’t hide the host’s settings', async (_, answerFirst) => {
  // Queued ahead of the host's answer, so the plain request gets this one and the repeat with
  // `cache: 'reload'` gets the host's.
  answerFirst();
  expect(await restart(ofHost(LOCK))).toEqual(LOCK);
  expect(answers).toHaveBeenLastCalledWith('/managed', expect.objectContaining({ cache: 'reload' }));
});

test('a host that fails at first is asked again, without holding up the start', async () => {
  const told = vi.fn();
  addManagedConfigListener(told);
  expect(await getManagedConfig()).toEqual({});
  await vi.advanceTimersByTimeAsync(3000);
  answers.mockImplementation(async () => ofHost(LOCK));
  await vi.advanceTimersByTimeAsync(60_000);
  expect(told.mock.calls).toEqual([[LOCK]]);
  // Tries at 0 and 3 s fail with two requests apiece. The third, at 9 s, needs one, since its
  // first answer has the header.
  expect(answers).toHaveBeenCalledTimes(5); // two for each failed try
});

test.each(['{"inAppPin', 'null', '[]'])('a stored copy that is damaged, such as %s, counts as absent', async (text) => {
  await restart(ofHost(LOCK));
  // The key isn't exported, so every stored entry is overwritten.
  for (const key of stored.keys()) stored.set(key, text);
  resetManagedConfig();
  expect(getStoredConfig()).toEqual({});
});
