/*
 * Runs the notification screens in a browser against a test server and checks what they send and
 * show. `open` sets up the server with a user and a config, shows one screen and returns the means
 * to press choices and read the patches. Tests act as the user through the screen and as another
 * device through `storeUser`. As some screens save on leaving, those tests leave first and then
 * look at what was sent.
 */
import * as ringtone from '@platform/calls/ringtone';
import { afterPaint } from '@platform/device/after_paint';
import type { ComponentType } from 'react';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import * as status from '@/actions/remote/status';
import { SERVER } from '@/components/testing/test_server';
import { apiUser } from '@/database/testing/test_records';
import { answerAlert, leave, openSettingsServer, SCREEN, savesDone } from '@/screens/settings/testing/test_settings';
import type { ApiUser } from '@/types/user';
import { NotificationMention } from './mention/NotificationMention';
import { NotificationAutoResponder } from './NotificationAutoResponder';
import { NotificationCall } from './NotificationCall';
import { NotificationEmail } from './NotificationEmail';
import { NotificationPush } from './NotificationPush';
import { Notifications } from './Notifications';

// With `spy` the modules keep their real functions but record the calls. What should not really
// run is replaced in beforeEach or in a test.
vi.mock('@/actions/remote/status', { spy: true });
vi.mock('@platform/calls/ringtone', { spy: true });

/**
 * `permission` is a getter of the browser that can't be assigned, so the getter itself is spied on
 * and each test sets its answer.
 */
const permission = vi.spyOn(Notification, 'permission', 'get');

// clearAllMocks forgets the calls but not the replaced answers. The defaults are therefore set
// again, or a 'denied' from one test could reach the next.
beforeEach(() => {
  vi.clearAllMocks();
  permission.mockReturnValue('granted');
  vi.mocked(status.fetchStatusInBatch).mockReturnValue();
  vi.mocked(ringtone.startRingtone).mockReturnValue();
});

/**
 * The patches carry the whole notify props, so expectations are written as STORED plus what
 * changed. It has no keys for the automatic reply, which thus starts switched off with the default
 * text.
 */
const STORED = {
  calls_mobile_notification_sound: 'Calm',
  calls_mobile_sound: 'true',
  channel: 'true',
  comments: 'never',
  desktop: 'all',
  email: 'true',
  email_threads: 'all',
  first_name: 'false',
  mention_keys: 'me',
  push: 'mention',
  push_status: 'online',
  push_threads: 'all',
};

const REPLYING = { notify_props: { ...STORED, auto_responder_active: 'true', auto_responder_message: 'At sea' } };

async function open(
  Screen: ComponentType<{ componentId: string }>,
  config: Record<string, string> = {},
  user: Partial<ApiUser> = { notify_props: STORED },
) {
  // Both kinds of sending are on unless a test's own config, spread last, says otherwise.
  const sends = { SendEmailNotifications: 'true', SendPushNotifications: 'true' };
  const server = await openSettingsServer({ user, config: { ...sends, ...config } });
  const screen = await server.show(<Screen componentId={SCREEN} />);
  await expect.element(screen.getByTestId(/settings\.screen$/)).toBeVisible();
  // A function and not a list, so that expect.poll can read the calls anew each time. The patches
  // are in the order in which they were sent.
  const sent = () => server.patchMe.mock.calls.map(([patch]) => patch.notify_props);
  return { server, screen, sent, choose: (name: string) => screen.getByRole('radio', { name }).click() };
}

test.each([NotificationMention, NotificationAutoResponder])(
  'nothing is sent for who only looks, though the store changes meanwhile',
  async (Screen) => {
    const { server, screen, sent } = await open(Screen);
    // Changes a value that each of the two screens shows. A screen that compared its fields with
    // what was stored at opening would take this for input and send it.
    await server.storeUser({ notify_props: { ...STORED, mention_keys: 'tide', auto_responder_message: 'At sea' } });
    await afterPaint();
    await leave(screen);
    const again = await server.show(<Screen componentId={SCREEN} />); // as after a reload
    await expect.element(again.getByTestId(/settings\.screen$|notification_settings$/)).toBeVisible();
    await leave(again);
    expect(sent()).toEqual([]);
  },
);

test('a choice is saved at once, and what another device has chosen shows', async () => {
  const { server, screen, sent, choose } = await open(NotificationPush);
  await choose('All new messages');
  await expect.poll(sent).toEqual([{ ...STORED, push: 'all' }]);
  // The earlier press has chosen 'all', so this also shows that a choice made here doesn't hide a
  // later one from elsewhere.
  await server.storeUser({ notify_props: { ...STORED, push: 'none' } });
  await expect.element(screen.getByRole('radio', { name: 'Nothing' })).toBeChecked();
});

test('a keyword that is typed but no chip yet is saved on leaving the app or the screen', async () => {
  const { screen, sent } = await open(NotificationMention);
  const field = screen.getByRole('textbox', { name: 'Enter other keywords' });
  await field.fill('tide');
  // Leaving the app is played by the browser's pagehide event, and pageshow below brings it back
  // with the screen still open.
  window.dispatchEvent(new Event('pagehide'));
  await expect.poll(sent).toEqual([{ ...STORED, mention_keys: 'me,tide' }]);
  window.dispatchEvent(new Event('pageshow'));
  await field.fill('tides');
  await leave(screen);
  // The word is still being typed, so the longer one replaces the first: 'me,tides' and not
  // 'me,tide,tides'.
  expect(sent().slice(1)).toEqual([{ ...STORED, mention_keys: 'me,tides' }]);
});

test('a keyword that was typed when the app ended is in the field again', async () => {
  const { server, screen } = await open(NotificationMention);
  const fields = screen.getByRole('textbox', { name: 'Enter other keywords' });
  await fields.fill('tide');
  // The first screen is not left, as an app that ends gives no chance to. Both screens are in the
  // page now, hence `last()` for the field of the new one.
  await server.show(<NotificationMention componentId="Restarted" />);
  await expect.element(fields.last()).toHaveValue('tide');
});

test('keywords come and go as chips, and are saved together', async () => {
  const { screen, sent, choose } = await open(NotificationMention);
  const field = screen.getByRole('textbox', { name: 'Enter other keywords' });
  // The Arabic comma separates keywords as well, so this one entry gives red and green. Blue
  // follows with Enter, and with red removed me, green and blue remain.
  await field.fill('red،green');
  const removeRed = screen.getByRole('button', { name: 'Remove: red' });
  expect(removeRed.elements()).toHaveLength(1);
  await userEvent.type(field, 'blue{Enter}');
  await removeRed.click();
  await choose('Threads that I start or participate in');
  await savesDone();
  expect(sent().at(-1)).toEqual({ ...STORED, comments: 'any', mention_keys: 'me,green,blue' });
});

test('what another device changes meanwhile shows, and stays when the user changes something else', async () => {
  const { server, screen, sent } = await open(NotificationMention);
  const everybody = screen.getByRole('switch', { name: '@channel' });
  // The text 'ab' just makes the loop run twice. The clicks are dispatched without waiting, so the
  // second comes before the screen had time to settle after the first.
  for (const _ of 'ab') everybody.element().dispatchEvent(new MouseEvent('click', { bubbles: true }));
  await savesDone();
  await server.storeUser({ notify_props: { ...STORED, channel: 'false' } });
  await expect.element(everybody).not.toBeChecked();

  await server.storeUser({ notify_props: { ...STORED, mention_keys: 'me,tide' } });
  await expect.element(screen.getByRole('button', { name: 'Remove: tide' })).toBeVisible();
  // The comma ends the keyword. The list that is saved has to build on the one from the other
  // device: 'me,tide' and wind give 'me,tide,wind', where the list from opening would lose tide.
  await screen.getByRole('textbox', { name: 'Enter other keywords' }).fill('wind,');
  await savesDone();
  expect(sent().at(-1)).toMatchObject({ mention_keys: 'me,tide,wind' });
});

test('a mention setting that the server refuses in the end is off again, and those of another device stay', async () => {
  const { server, screen } = await open(NotificationMention);
  const everybody = screen.getByRole('switch', { name: '@channel' });
  const busy = Object.assign(new Error('Busy'), { status_code: 503, url: 'me/patch' });
  // The first two patches are rejected, at first with a 503 for a busy server, then with an error
  // that has no status code. Later patches go through.
  server.patchMe.mockRejectedValueOnce(busy).mockRejectedValueOnce(new Error('No right'));
  await everybody.click();
  await answerAlert('Mentions and Replies', 'OK');
  // The stored value is 'true', so the click asked for 'false', and being checked again means that
  // the refused change was taken back.
  await expect.element(everybody).toBeChecked();

  const elsewhere = { ...STORED, mention_keys: 'me,tide' };
  // The new keyword is known to the server alone and isn't put in the store here. The patch must
  // therefore start from the user that getMe returns, or it would overwrite 'me,tide' with 'me'.
  vi.spyOn(server.client, 'getMe').mockResolvedValue(apiUser('me', { notify_props: elsewhere }));
  await everybody.click();
  await savesDone();
  expect(server.patchMe).toHaveBeenLastCalledWith({ notify_props: { ...elsewhere, channel: 'false' } });
});

test('who wants no pushes isn’t asked for which replies, or when', async () => {
  // The thread section needs collapsed threads, which these two config values turn on. Its switch
  // is the one on this screen.
  const { screen, sent, choose } = await open(NotificationPush, {
    CollapsedThreads: 'always_on',
    FeatureFlagCollapsedThreads: 'true',
  });
  await screen.getByRole('switch').click();
  await choose('Nothing');
  // Three headings shrink to the one of the levels, since 'none' hides the thread and status
  // sections. The thread choice made before stays in the patch as 'mention'.
  await expect.poll(() => screen.getByRole('heading').elements()).toHaveLength(1);
  await savesDone();
  expect(sent().at(-1)).toEqual({ ...STORED, push: 'none', push_threads: 'mention' });
});

// Each row has the label to press, the text expected in the notify props and the seconds expected
// in the preference.
test.each([
  ['Every hour', 'true', '3600'],
  ['Never', 'false', '0'],
])('e-mails "%s" are a switch of the user and a preference', async (label, email, seconds) => {
  const { server, screen, sent, choose } = await open(NotificationEmail, { EnableEmailBatching: 'true' });
  // The user has no interval stored, and with batching on, 15 minutes is what shows as chosen.
  // Both rows thus press something that isn't selected yet.
  await expect.element(screen.getByRole('radio', { name: 'Every 15 minutes' })).toBeChecked();
  await choose(label);
  await savesDone();
  expect(sent()).toEqual([{ ...STORED, email }]);
  await expect.poll(server.savedPreferences).toEqual([['email_interval', seconds]]);
});

test('an automatic reply is sent as typed, and then the status is asked for', async () => {
  const { screen, sent } = await open(NotificationAutoResponder);
  await screen.getByRole('switch').click();
  // The space at the end is deliberate input: it has to arrive untrimmed.
  await screen.getByRole('textbox', { name: 'Message' }).fill('At sea ');
  expect(sent()).toEqual([]);
  await leave(screen);
  expect(sent()).toEqual([{ ...STORED, auto_responder_active: 'true', auto_responder_message: 'At sea ' }]);
  // Polled, because the status is requested after the save has finished. The list holds one call,
  // so one leaving asks once.
  await expect.poll(() => vi.mocked(status.fetchStatusInBatch).mock.calls).toEqual([[SERVER, 'me']]);
});

test('who only changes the text of the automatic reply leaves it off if another device has ended it', async () => {
  const { server, screen, sent } = await open(NotificationAutoResponder, {}, { status: 'ooo', ...REPLYING });
  await screen.getByRole('textbox', { name: 'Message' }).fill('Ashore');
  // By now the form has its own copy with the switch on. As the user didn't press it, `save`
  // passes just the message, and the 'false' in the patch comes from the store.
  await server.storeUser({ notify_props: { ...REPLYING.notify_props, auto_responder_active: 'false' } });
  await leave(screen);
  expect(sent()).toEqual([{ ...STORED, auto_responder_active: 'false', auto_responder_message: 'Ashore' }]);
});

test('automatic replies that another device has turned on meanwhile can be turned off', async () => {
  const { server, screen, sent } = await open(NotificationAutoResponder);
  await server.storeUser({ status: 'ooo', ...REPLYING });
  await expect.element(screen.getByRole('switch')).toBeChecked();
  // This first press makes the values from the other device the baseline, so going from 'true' to
  // 'false' counts as switched. Against the state at opening, 'false' would look unchanged and the
  // replies would stay on.
  await screen.getByRole('switch').click();
  await leave(screen);
  expect(sent()).toEqual([{ ...REPLYING.notify_props, auto_responder_active: 'false' }]);
});

test('an automatic reply that was saved on leaving the app can be switched off again', async () => {
  const { screen, sent } = await open(NotificationAutoResponder);
  await screen.getByRole('switch').click();
  window.dispatchEvent(new Event('pagehide'));
  await expect.poll(sent).toHaveLength(1);
  window.dispatchEvent(new Event('pageshow'));
  // The save on pagehide moved the baseline to 'true', so 'false' now differs from it. Compared
  // with the 'false' from the start, nothing would be sent.
  await screen.getByRole('switch').click();
  await leave(screen);
  expect(sent().at(-1)).toMatchObject({ auto_responder_active: 'false' });
});

test('a ringtone plays until it is pressed again, or the screen goes in whatever way', async () => {
  const { screen, choose } = await open(NotificationCall);
  // Starts and stops go into one list, because their order matters: each sound must be stopped
  // before the next begins.
  const heard: string[] = [];
  vi.mocked(ringtone.startRingtone).mockImplementation((name) => void heard.push(name));
  vi.mocked(ringtone.stopRingtone).mockImplementation(() => void heard.push('stop'));
  // The presses on Urgent start, stop and start it again, and Calm then takes over. The last
  // 'stop' comes from unmounting.
  for (const name of ['Urgent', 'Urgent', 'Urgent', 'Calm']) await choose(name);
  await screen.unmount();
  expect(heard).toEqual(['calls_urgent', 'stop', 'calls_urgent', 'stop', 'calls_calm', 'stop']);
});

test('one test notification is sent at a time, and the button tells what became of it', async () => {
  const { server, screen } = await open(Notifications, { Version: '10.3.0' });
  // Taken out of the promise so that the test decides when the server answers, and can press the
  // button while the request is under way.
  let answer = () => {};
  const answered = new Promise<{ status: 'OK' }>((resolve) => {
    answer = () => resolve({ status: 'OK' });
  });
  const send = vi.spyOn(server.client, 'sendTestNotification').mockReturnValue(answered);
  const button = (name: string) => screen.getByRole('button', { name });
  await button('Send a test notification').click();
  await button('Sending a test notification').click();

  // Just the timeouts are faked, from before the answer, so that the one that resets the button is
  // under the test's control. onTestFinished restores them even if an expectation fails before the
  // line that does it.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  answer();
  await button('Test notification sent').click();
  vi.advanceTimersByTime(3000);
  vi.useRealTimers();
  await expect.element(button('Send a test notification')).toBeVisible();
  // Of the three presses, while idle, while sending and after it was sent, the first alone may
  // send.
  expect(send).toHaveBeenCalledOnce();

  // The button belongs to servers from some version on: 10.3.0 shows the section, 10.2.9 no longer
  // does.
  await server.setConfig({ Version: '10.2.9' });
  await expect.element(screen.getByText('Troubleshooting notifications')).not.toBeInTheDocument();
});

test('a device that shows no notifications says why, and tests none, until they are allowed', async () => {
  // In browsers 'default' means that the user hasn't been asked yet, so asking is still possible.
  permission.mockReturnValue('default');
  const { screen } = await open(Notifications, { Version: '10.3.0' });
  const ask = vi.spyOn(Notification, 'requestPermission').mockImplementation(async () => {
    // A real request changes the property as well as returning the answer, so the mock does both.
    permission.mockReturnValue('denied');
    return 'denied';
  });
  const reason = screen.getByText('The browser blocks them.');
  const sendTest = screen.getByRole('button', { name: 'Send a test notification' });
  await screen.getByRole('button', { name: 'Allow notifications' }).click();
  expect(ask).toHaveBeenCalledOnce();
  await expect.element(reason).toBeVisible();
  await expect.element(sendTest).not.toBeInTheDocument();

  permission.mockReturnValue('granted');
  // The changed permission raises no event in this test. Becoming visible again is what makes the
  // screen read it anew.
  document.dispatchEvent(new Event('visibilitychange')); // back from the browser's settings
  await expect.element(sendTest).toBeVisible();
  await expect.element(reason).not.toBeInTheDocument();
});
