/*
 * Drives the hosted app in a browser against two test servers and checks how people connect, log
 * in and come back once a session has ended. Each test gets a newly started app whose page is
 * already at its origin, while the servers are shared by the tests. The small helpers read the
 * current page when they are called and return without waiting for the outcome, so a test waits
 * itself for the text or screen that must follow. Orders to a server's control make it fail,
 * answer late or recover between these steps.
 */
import { DOUBLE_TAP_MS } from '@platform/react_native/taps';
import { MFA_CODE } from '@server/seed/people';
import { TestServer } from '@server/testing/test_server';
import type { Page } from 'playwright';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { HostedApp } from './hosted_app';

const chat = new TestServer();
const other = new TestServer();
let app: HostedApp;
let page: Page;

beforeEach(async () => {
  app = await HostedApp.start([chat.url, other.url], { device: 'lowWindow' });
  page = app.page;
  await page.goto(app.origin);
});
afterEach(() => app.close());

/**
 * Playwright matches names by substring unless told otherwise: without exact, “Email” would also
 * fit “Email or Username”, and “Connect” would fit “Connecting”.
 */
const field = (name: string) => page.getByRole('textbox', { name, exact: true });
const press = (name: string) => page.getByRole('button', { name, exact: true }).tap();
const showsHome = () => page.getByText('Town Square').first().waitFor();

/**
 * The tap waits until the button is enabled, which it isn't while the address is empty. So the
 * address has to be filled in first.
 */
async function connect(address: string) {
  await field('Enter Server URL').fill(address);
  await press('Connect');
}

async function logIn(name: string, password: string) {
  await field('Email or Username').fill(name);
  await field('Password').fill(password);
  await press('Log In');
}

test('a newcomer hears what is wrong with an address and a password, then signs in and stays so', async () => {
  expect(await page.getByRole('button', { name: 'Connect' }).isDisabled()).toBe(true);
  for (const [address, text] of [
    [' ', 'Please enter a valid server URL'],
    ['ftp://127.0.0.1', 'URL must start with http:// or https://'],
    [chat.url.replace('http:', 'https:'), 'This app isn’t allowed to connect to this server.'], // not tried over http
  ] as const) {
    // The three texts differ, so a message left from the round before can't satisfy the wait of
    // this one.
    await connect(address);
    await page.getByText(text).waitFor();
  }
  await chat.control('fault', { path: '/system/ping', status: 500, times: 9 });
  await connect(chat.url);
  await page.getByText('Cannot connect to the server.').waitFor();
  expect(await page.getByRole('button', { name: 'Connect' }).isEnabled()).toBe(true);
  // Fewer than nine pings may have used up the fault. What is left of it would spoil the next
  // connection, which must succeed.
  await chat.control('reset');

  // Only the host and port are left, so the app has to find the scheme itself.
  await connect(chat.url.replace('http://', ''));
  await logIn('Ann', 'wrong');
  await page.getByText('The email and password combination is incorrect').waitFor();
  await logIn('Ann', 'secret');
  await showsHome();
  await page.reload();
  await showsHome();
});

test('a press or another text gives a connection up; a double tap doesn’t', async () => {
  for (const giveUp of [() => press('Connecting'), () => field('Display Name').fill('Other')]) {
    await chat.control('fault', { path: '/system/ping', delay: 4000 });
    // Both waits are set up before the tap, or a quick request could pass unnoticed. The delay of
    // four seconds leaves room to give up between request and answer.
    const [asked, answered] = [page.waitForRequest(/ping/), page.waitForResponse(/ping/)];
    await connect(chat.url);
    await asked;
    // A press within this time would count as the second half of a double tap, which must not give
    // the connection up.
    await page.waitForTimeout(DOUBLE_TAP_MS);
    await giveUp();
    await answered;
    await page.waitForTimeout(300);
    // A connection that goes on asks for the configuration after the ping. That request must be
    // missing even after the late answer, and nothing can be waited for here, hence the pause
    // before.
    expect(await (await chat.control('requests')).text()).not.toContain('/config/client');
    expect(await page.getByRole('button', { name: 'Connect' }).isEnabled()).toBe(true);
  }

  // The address is still there from the last round, which changed only the display name. The
  // second click comes within the double tap time and must not cancel what the first began.
  await page.getByRole('button', { name: 'Connect' }).dblclick();
  await field('Password').waitFor();
});

test('a first load that fails says so, and the app goes on trying', async () => {
  await connect(chat.url);
  await field('Password').waitFor();
  // Set only now, because connecting needs the configuration too and would not get as far as the
  // password.
  await chat.control('fault', { path: '/config/client', status: 500, times: 99 });
  await logIn('ann', 'secret');
  await page.getByRole('button', { name: 'Retry' }).waitFor();
  await page.getByText('There was a problem loading content for this server.').waitFor();
  // Nobody taps Retry: once the server answers again, the app has to get home by itself.
  await chat.control('calm');
  await showsHome();
});

test('an address that nobody can change can be tried again', async () => {
  await chat.control('fault', { path: '/system/ping', status: 500, times: 99 });
  Object.assign(app.managed, { serverUrl: chat.url, allowOtherServers: 'false' });
  // The page was loaded before the values changed, so it needs a new start to meet them. It then
  // tries the server without anybody typing an address.
  await page.reload();
  await page.getByText('Cannot connect to the server.').waitFor();
  await chat.control('calm');
  await press('Connect');
  await field('Password').waitFor();
});

test('whoever was signed out finds the same login after a reload; the server keeps its name, also after a logout', async () => {
  const serverName = page.getByTestId('channel_list_header.server_display_name').getByText('Pier');
  await app.connect(chat.url, 'Pier', 'bob');
  await serverName.waitFor();
  Object.assign(app.managed, { serverUrl: chat.url, serverName: 'Proposed' });
  // This signs bob in a second time, outside the app, and ends all his sessions with it, including
  // the one the app holds.
  await (await chat.signIn('bob')).ask('POST', '/users/me/sessions/revoke/all');
  // The first round sees the login as it appears, the second sees it after a reload. The reload
  // that ends the second round leads to the login below.
  for (const _time of [1, 2]) {
    await page.getByRole('heading', { name: 'Session Expired' }).last().waitFor();
    await page.getByText('Pier · ').waitFor();
    await page.reload();
  }
  await logIn('bob', 'secret');
  await serverName.waitFor();

  await press('Account');
  await page.getByTestId('account.logout.option').tap();
  await press('Log out');
  // Waiting for the address form makes sure that the logout is over before the reload. After it,
  // the host's proposal leads straight to the login, yet the name must still be “Pier” and not
  // “Proposed”.
  await field('Enter Server URL').waitFor();
  await page.reload();
  await page.getByRole('heading', { name: 'Log In to Your Account' }).waitFor();
  await logIn('bob', 'secret');
  await serverName.waitFor();
});

test('when two servers have ended the session, the login to the first stays, and that to the other is one tap away', async () => {
  await app.connect(chat.url, 'Pier', 'bob');
  await showsHome();
  await app.addServer(other.url, 'Island', 'bob');
  const loginToIsland = page.getByText('Island · ');
  // Island loses its session first and shows its login. In the second round that login is already
  // there and must stay when Pier's session ends too; Pier is then offered in a dialog only.
  for (const server of [other, chat]) {
    await (await server.signIn('bob')).ask('POST', '/users/me/sessions/revoke/all');
    await loginToIsland.waitFor();
  }
  await page.getByRole('alertdialog', { name: 'Session Expired' }).getByRole('button', { name: 'Log In' }).tap();
  await loginToIsland.waitFor({ state: 'detached' });
  await page.getByText('Pier · ').waitFor();
  await logIn('bob', 'secret');
  await page.getByTestId('channel_list_header.server_display_name').getByText('Pier').waitFor();
});

test('an account with a second lock asks for its code, and takes it with a blank and in the digits of any number pad', async () => {
  await connect(chat.url);
  await field('Email or Username').fill('mia');
  await field('Password').fill('secret');
  await page.keyboard.press('Enter');
  // The locator fits only if the code field has the focus without a tap. Enter then sends it
  // empty.
  await field('Enter MFA Token').and(page.locator(':focus')).press('Enter');
  await page.getByText('Please enter an MFA token').waitFor();
  await field('Enter MFA Token').fill('1');
  await press('Proceed');
  await page.getByText('Invalid MFA token.').waitFor();
  // Each digit serves as an index into the Persian ones: 4 picks the character at index 4, “۴”. A
  // code 123456 would become “۱۲۳۴۵۶”, and the next line puts a no-break space after its first
  // three digits.
  const inPersian = MFA_CODE.replace(/\d/g, (digit) => '۰۱۲۳۴۵۶۷۸۹'.charAt(Number(digit)));
  await field('Enter MFA Token').fill(inPersian.replace(/^.../, '$&\u00a0'));
  await press('Proceed');
  await showsHome();
});

test('whoever forgot the password gets a link, and another service lets them in as well', async () => {
  await connect(chat.url);
  await page.getByText('Forgot your password?').tap();
  // The blank at the end is all that sets this address apart from the accepted one below.
  await field('Email').fill('ann@harbour ');
  await press('Reset Your Password');
  await page.getByText('Please enter a valid email address.').waitFor();
  await field('Email').fill('ann@harbour');
  await press('Reset Your Password');
  await page.getByRole('heading', { name: 'Reset Link Sent' }).waitFor();
  await press('Return to Log In');

  // As in WebKit, a window opens only within a press.
  await page.evaluate(() => {
    const { open } = window;
    // The browser sets window.event only while a handler runs. A call after an await finds none
    // and gets null, so the app must open the window directly in its click handler.
    window.open = (...args) => (window.event?.type === 'click' ? open(...args) : null);
  });
  const opening = app.context.waitForEvent('page');
  await press('Harbour ID');
  const service = await opening;
  await service.getByLabel('Name').fill('ann');
  await service.getByLabel('Password').fill('secret');
  await service.getByRole('button').tap();
  await showsHome();
  expect(service.isClosed()).toBe(true);
});
