/*
 * Checks what the app does when the answer to a joined or created channel comes late, and whether
 * the person has moved on by then. Each test starts with bob logged in on a mouse device. The
 * functions join, find, write and create each end in the tap that sends a change, and holdBack
 * runs one of them, stops its request on the way and hands the test the moment of release.
 */
import { TestServer } from '@server/testing/test_server';
import type { Page } from 'playwright';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { HostedApp } from './hosted_app';

const chat = new TestServer();
let app: HostedApp;
let page: Page;

const field = (name: string) => page.getByRole('textbox', { name, exact: true });
/**
 * Screens can lie on top of each other, so the last match is taken. For a regular expression
 * Playwright ignores exact.
 */
const press = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).last().tap();

beforeEach(async () => {
  app = await HostedApp.start([chat.url], { device: 'mouse' });
  page = app.page;
  await page.goto(app.origin);
  await field('Enter Server URL').fill(chat.url);
  await press('Connect');
  await field('Email or Username').fill('bob');
  await field('Password').fill('secret');
  await press('Log In');
  await page.getByText('Town Square').first().waitFor();
});
afterEach(() => app.close());

async function chooseFromMenu(item: string) {
  await page.getByTestId('channel_list_header.plus.button').tap();
  await press(item);
}

async function join() {
  await chooseFromMenu('Browse Channels');
  await press(/Tide Tables/);
}

async function find() {
  await page.keyboard.press('Control+k');
  await page.getByRole('searchbox').fill('tide');
  await press(/Tide Tables/);
}

async function write() {
  await chooseFromMenu('Open a Direct Message');
  await press('Dismiss'); // the hint that shows the first time
  await page.getByRole('searchbox').fill('zoe');
  await page.getByText('zoe', { exact: true }).tap();
  await press('Start Conversation');
}

async function create() {
  await chooseFromMenu('Create New Channel');
  await field('Name').fill('Regatta');
  await press('Create');
}

/** Keeps the app's next change from the server. Gives a function that lets it through. */
async function holdBack(begin: () => Promise<void>) {
  let release = () => {};
  const released = new Promise<void>((resolve) => (release = resolve));
  const held = new Promise<void>((resolve) => {
    // Fits addresses that end in /channels, /channels/direct or /channels/abc1/members, but not
    // /channels/abc1/posts. Reads of the same addresses pass at once; a POST waits here, so the
    // server hasn't even heard of it.
    void app.context.route(/\/channels(\/direct|\/\w+\/members)?$/, async (route) => {
      if (route.request().method() === 'POST') {
        resolve();
        await released;
      }
      await route.continue();
    });
  });
  await begin();
  // Without this wait the test could leave the screen before the request has begun.
  await held;
  return release;
}

test.each([
  ['browsing', join, 'Tide Tables'],
  ['finding', find, 'Tide Tables'],
  ['a new direct message', write, 'zoe'],
  ['a new channel', create, 'Regatta'],
])('who has left %s before the answer stays where they are, and gets the channel', async (_screen, begin, name) => {
  const release = await holdBack(begin);
  await page.goBack();
  await chooseFromMenu('Create New Channel');
  // When a new channel was begun, its own dialog has a “Name” too. Only when one dialog is left is
  // it certain which one gets the text.
  await expect.poll(() => page.getByRole('dialog').count()).toBe(1);
  await field('Name').fill('Half a thought');
  release();
  // The channel in the list proves that the answer has arrived; otherwise the check below would
  // mean nothing. It need only be attached, as the dialog may cover it.
  await page
    .getByTestId(/^channel_list/)
    .getByText(name)
    .first()
    .waitFor({ state: 'attached' });
  await page.waitForTimeout(1000); // for what mustn't happen
  // The short limit makes the test fail soon if the dialog has been closed.
  expect(await field('Name').inputValue({ timeout: 1000 })).toBe('Half a thought');
});

test('who waits for the answer comes to the channel', async () => {
  (await holdBack(write))();
  await page.getByRole('heading', { name: 'zoe' }).waitFor();
});
