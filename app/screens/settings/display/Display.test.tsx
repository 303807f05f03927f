/*
 * Runs the display settings screens against a test server and checks what reaches it, what the
 * screens then show and when they close. Navigation and the remote actions are spied on but keep
 * their real code, so a click travels through the action to the server's records and back into the
 * view. The spies and the ephemeral store are shared by all tests here and are therefore reset
 * before each one. Saves end some time after the click, which is why many expectations poll.
 */
import { alertQueue } from '@platform/react_native/alert';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import * as crt from '@/actions/remote/crt';
import * as preferences from '@/actions/remote/preference';
import { SERVER } from '@/components/testing/test_server';
import { Preferences } from '@/constants';
import { setCurrentTeamId } from '@/database/operator/system_values';
import { ThemeProvider } from '@/hooks/ThemeProvider';
import * as navigation from '@/navigation/navigation';
import { answerAlert, leave, openSettingsServer, SCREEN, savesDone } from '@/screens/settings/testing/test_settings';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { setLogSink } from '@/utils/log';
import { getDeviceTimezone } from '@/utils/time/time_zone';
import { Display } from './Display';
import { DisplayClock } from './DisplayClock';
import { DisplayCRT } from './DisplayCRT';
import { DisplayTheme } from './theme/DisplayTheme';
import { DisplayTimezone } from './timezone/DisplayTimezone';
import { SelectTimezones } from './timezone/SelectTimezones';

// With `spy` the modules keep their behaviour and merely record calls. Vitest hoists these lines
// above the imports, so the screens get the spied versions as well.
vi.mock('@/navigation/navigation', { spy: true });
vi.mock('@/actions/remote/crt', { spy: true });
vi.mock('@/actions/remote/preference', { spy: true });
setLogSink(() => {});

beforeEach(() => {
  // Forgets the recorded calls, without which counts such as `toHaveBeenCalledOnce` would include
  // those of earlier tests.
  vi.clearAllMocks();
  // Needed because the test of collapsed threads ends with `isEnablingCRT()` still true.
  EphemeralStoreSingleton.reset();
});

const { denim, onyx } = Preferences.THEMES;

test('the clock is saved at once, and its row follows', async () => {
  // Both screens are mounted side by side: the choice is made in one, and the other has to pick it
  // up from the stored preference.
  const server = await openSettingsServer();
  const screen = await server.show(
    <>
      <Display />
      <DisplayClock />
    </>,
  );
  await screen.getByRole('radio', { name: '24-hour clock' }).click();
  await expect.element(screen.getByRole('button', { name: 'Clock Display 24-hour' })).toBeVisible();
  // The preference is stored as text, so the choice of the 24-hour clock arrives as 'true' and not
  // as a boolean.
  await expect.poll(server.savedPreferences).toEqual([['use_military_time', 'true']]);
});

test('a refused switch of collapsed threads can be tried again, and an accepted one loads everything anew', async () => {
  const server = await openSettingsServer();
  // Stubbed, so that the test sees the request to load everything anew without the loading itself.
  vi.mocked(crt.handleCRTToggled).mockResolvedValue();
  // Refuses the first save only; the second try gets the server's usual answer.
  server.savePreferences.mockRejectedValueOnce(new Error('no'));
  const screen = await server.show(<DisplayCRT />);
  await screen.getByRole('switch').click();
  // The switch changes just the screen's own state. The save belongs to leaving the screen.
  expect(server.savePreferences).not.toHaveBeenCalled();
  await leave(screen);
  await expect.poll(() => alertQueue.first()).toBeDefined();
  // While the alert waits for an answer, the refused save must not leave the app marked as
  // switching.
  expect(EphemeralStoreSingleton.isEnablingCRT()).toBe(false);
  expect(crt.handleCRTToggled).not.toHaveBeenCalled();

  await answerAlert('Collapsed Reply Threads', 'Try Again');
  await expect.poll(() => vi.mocked(crt.handleCRTToggled).mock.calls).toEqual([[SERVER]]);
  expect(EphemeralStoreSingleton.isEnablingCRT()).toBe(true); // until all threads are loaded
  const choice = ['collapsed_reply_threads', 'on'];
  // The same pair twice: the refused attempt and the repeated one.
  expect(server.savedPreferences()).toEqual([choice, choice]);
});

/**
 * Stores a theme for the current team, then opens the screen inside a ThemeProvider, so that the
 * stored theme is also the one in effect.
 */
async function openThemes(inEffect: object) {
  const server = await openSettingsServer();
  // Writes straight to the database, past `savePreference`, and so acts like a change from another
  // client that the spies do not count.
  const store = (theme: object) =>
    server.operator.handlePreferences({
      preferences: [{ user_id: 'me', category: 'theme', name: 'team', value: JSON.stringify(theme) }],
      prepareRecordsOnly: false,
    });
  await setCurrentTeamId(server.operator, 'team');
  await store(inEffect);
  const open = () =>
    server.show(
      <ThemeProvider>
        <DisplayTheme componentId={SCREEN} />
      </ThemeProvider>,
    );
  let screen = await open();
  // A fresh mount forgets the earlier pick, as it does for a user who comes back to the screen.
  const reopen = async () => {
    await screen.unmount();
    screen = await open();
  };
  // `choice` looks up `screen` at the time of the call, so after `reopen` it searches the new
  // screen.
  return { server, store, reopen, choice: (name: string) => screen.getByRole('radio', { name }) };
}

test('a theme that is chosen elsewhere stays, and a pick of the one in effect only closes the screen', async () => {
  const { store, choice } = await openThemes(onyx);
  await expect.element(choice('Onyx')).toBeChecked();
  await store(denim);
  await expect.element(choice('Dudad')).toBeChecked();
  // Nothing was picked here, so a theme that arrives from elsewhere must not close the screen.
  expect(navigation.popTopScreen).not.toHaveBeenCalled();
  await choice('Dudad').click();
  // The pick equals the theme in effect, so the screen can close at once and there is nothing to
  // save.
  expect(navigation.popTopScreen).toHaveBeenCalledOnce();
  expect(preferences.savePreference).not.toHaveBeenCalled();
});

test('a picked theme closes the screen, which goes on offering the colours that one had before', async () => {
  // An object without the type of a built-in theme counts as a custom one.
  const { server, choice, reopen } = await openThemes({ sidebarBg: '#123456' });
  await expect.element(choice('Custom Theme')).toBeChecked();
  await choice('Onyx').click();
  await expect.poll(() => vi.mocked(navigation.popTopScreen).mock.calls).toEqual([[SCREEN]]);
  // The theme is saved under the id of the team, as JSON text.
  expect(server.savedPreferences()).toEqual([['team', JSON.stringify(onyx)]]);

  await reopen();
  await expect.element(choice('Onyx')).toBeChecked();
  // Onyx has replaced the custom colours in the preference by now, so this tile depends on the
  // copy that was kept before the save.
  await choice('Custom Theme').click();
  await expect.poll(() => server.savedPreferences()).toHaveLength(2);
  // Index 1 is the second save, and its own index 1 is the value. A part of the JSON is compared,
  // since the saved theme may hold more fields than the one stored above.
  expect(server.savedPreferences()[1]?.[1]).toMatch('"sidebarBg":"#123456"');
});

test('a time zone that is no longer automatic is saved with the device’s, and the manual one as it was', async () => {
  // The server's form of the setting, in which the flag is text too.
  const timezone = { useAutomaticTimezone: 'true', automaticTimezone: '', manualTimezone: 'America/New_York' };
  const server = await openSettingsServer({ user: { timezone } });
  const screen = await server.show(<DisplayTimezone />);
  await screen.getByRole('switch').click();
  await expect.element(screen.getByRole('button', { name: 'Change timezone New York' })).toBeVisible();
  await savesDone();
  // One patch with the whole setting: the flag turns to 'false', the empty automatic zone becomes
  // the device's, and New York is carried over.
  expect(server.patchMe.mock.calls.map(([patch]) => patch)).toEqual([
    { timezone: { ...timezone, useAutomaticTimezone: 'false', automaticTimezone: getDeviceTimezone() } },
  ]);
});

test('the list of zones can be asked for again, opens at the current one, and finds a city by its words', async () => {
  const server = await openSettingsServer();
  // 401 zones, with Isle_300 at index 301: far enough down that it is visible only if the list
  // really opens there.
  const zones = ['America/New_York', ...Array.from({ length: 400 }, (_, index) => `Sea/Isle_${index}`)];
  // The first request fails, which brings up the Retry button; later ones return the zones.
  vi.spyOn(server.client, 'getTimezones').mockRejectedValueOnce(new Error('offline')).mockResolvedValue(zones);
  const onBack = vi.fn();
  const screen = await server.show(
    <SelectTimezones componentId={SCREEN} currentTimezone="Sea/Isle_300" onBack={onBack} />,
  );
  await screen.getByRole('button', { name: 'Retry' }).click();
  await expect.element(screen.getByRole('radio', { checked: true })).toBeInViewport();
  // Fewer than half of the 401 rows may be mounted, which shows that the list renders a window
  // around the current zone.
  expect(screen.getByRole('radio').elements().length).toBeLessThan(200);

  // Differs from the zone's name in case and has a space where the name has an underscore.
  await screen.getByRole('searchbox').fill('new YORK');
  // The second press of the double click must not report the zone again.
  await screen.getByRole('radio', { name: 'America/New_York' }).dblClick();
  expect(onBack).toHaveBeenCalledExactlyOnceWith('America/New_York');
});

test('with the largest texts a time zone shows whole, in two lines', async () => {
  // Twice the usual browser size of 16px. The style sits on the document, which outlives the test,
  // so it is removed at the end.
  document.documentElement.style.fontSize = '32px';
  onTestFinished(() => document.documentElement.removeAttribute('style'));
  const server = await openSettingsServer();
  vi.spyOn(server.client, 'getTimezones').mockResolvedValue(['America/North_Dakota/New_Salem']);
  const screen = await server.show(<SelectTimezones componentId={SCREEN} currentTimezone="" onBack={vi.fn()} />);
  const name = screen.getByText('New_Salem');
  await expect.element(name).toBeVisible();
  const { clientHeight, clientWidth, scrollHeight, scrollWidth } = name.element();
  // Clipped text would make the scroll size larger than the client size; equal sizes mean that the
  // name fits.
  expect([scrollWidth, scrollHeight]).toEqual([clientWidth, clientHeight]);
});
