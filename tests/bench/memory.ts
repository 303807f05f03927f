import { seedFile } from '@server/seed/files';
import { seededRandom } from '@server/seed/random';
import { PlainClient } from '@server/testing/plain_client';
import type { CDPSession, Page } from 'playwright';
import type { ApiFileUpload } from '@/types/file';
import type { HostedApp } from '../hosted_app';
import { doSomething } from '../truth/neighbour';
import type { Measure } from './measure';
import { withServer } from './with_server';

/** How much the heap's data grows: the worse of a long day without screens and of many visits to them. */
export const memory: Measure = {
  aim: 1.2,
  unit: '',
  take: async () =>
    Math.max(await withServer({ big: false }, visitScreens), await withServer({ big: false }, workWithoutScreens)),
};

/** The store forgets records that are no longer used within this time. */
const SWEPT_AFTER_MS = 31_000;

/** Measures 3,000 steps of two people, one of them with the app, against the first 100. The same channel is open then. */
async function workWithoutScreens(page: Page, url: string) {
  await page.evaluate(async (url) => {
    const device = await parts.loadDevice();
    await device.start();
    await device.signIn(url, 'bob');
  }, url);
  const [ann, bob] = await Promise.all(['ann', 'bob'].map((name) => PlainClient.signIn(url, name)));
  if (!ann || !bob) throw new Error('Nobody is there');
  const { id } = await ann.channel('town-square');
  await ann.post(id, '$x$ loads the typesetter');
  const rest = async () => {
    await page.evaluate(async ([url, id]) => (await parts.loadDevice()).open({ url }, id), [url, id] as const);
    await page.requestGC();
    await page.waitForTimeout(SWEPT_AFTER_MS);
  };
  const random = seededRandom(1);
  const act = async ([url, number]: readonly [string, number]) => (await parts.loadDevice()).act(url, number);
  return measureGrowth(page, 100, {
    steps: 3000,
    rest,
    takeStep: async () => {
      await doSomething(ann, [bob.id], random);
      // Without a connection, reading a channel takes half a minute: the next step may be what connects again.
      await Promise.race([page.evaluate(act, [url, random()] as const), page.waitForTimeout(1000)]);
    },
  });
}

/**
 * Measures 30 visits against the first 3. Each opens and closes a channel, the gallery and the emoji picker, and makes
 * a call.
 */
async function visitScreens(_page: Page, url: string, app: HostedApp) {
  await app.openBrowser({ microphone: true });
  const { page } = app;
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  const picker = page.getByTestId('emoji_picker.screen');
  await postPicture(url);
  await app.signIn(url, 'bob');
  const tooltip = page.getByRole('dialog', { name: 'Choose your default skin tone' });
  let isFirst = true;
  return measureGrowth(page, 3, {
    steps: 30,
    takeStep: async () => {
      await page.getByText('Showroom', { exact: true }).tap();
      await button(PICTURE).tap();
      await button('Close').tap();
      await page.getByTestId('gallery.backdrop').waitFor({ state: 'detached' });
      await button('Add Reaction').last().tap();
      if (isFirst) await tooltip.getByRole('button', { name: 'Close' }).tap();
      isFirst = false;
      await page.getByRole('tab', { name: 'Flags' }).tap();
      await button(':checkered_flag:').waitFor();
      await page.goBack();
      await picker.waitFor({ state: 'detached' });
      await page.goBack();
      await page.getByText('And this one has reactions.').waitFor({ state: 'detached' });
      await makeCall(page);
    },
  });
}

/** Makes a call in another channel, since each call leaves a post. */
async function makeCall(page: Page) {
  const button = (name: string) => page.getByTestId('Channel').getByRole('button', { name, exact: true });
  const input = page.getByTestId('channel.post_draft.post.input');
  await page.getByText('Boats', { exact: true }).tap();
  await input.fill('/call start');
  await page.getByRole('button', { name: /^Send/ }).tap();
  await button('Unmute').tap();
  await button('Mute').waitFor();
  await button('Leave call').tap();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Leave call' }).tap();
  await button('Mute').waitFor({ state: 'detached' });
  await page.goBack();
  await input.waitFor({ state: 'detached' });
}

const PICTURE = 'evening_light.png';

/** Posts a picture, because the channel's own are too far up to be drawn when it opens. */
async function postPicture(url: string) {
  const bob = await PlainClient.signIn(url, 'bob');
  const { id } = await bob.channel('showroom');
  const form = new FormData();
  form.set('channel_id', id);
  form.set('files', new File([new Uint8Array(seedFile('sunset.png').content)], PICTURE, { type: 'image/png' }));
  const { file_infos } = await bob.ask<ApiFileUpload>('POST', '/files', form);
  await bob.post(id, '', { file_ids: file_infos.flatMap((file) => file.id ?? []) });
}

/** The heap's data after the last step, as a multiple of that after the first few. `rest` comes before each reading. */
async function measureGrowth(
  page: Page,
  firstSteps: number,
  { steps, takeStep, rest }: { steps: number; takeStep: () => Promise<void>; rest?: () => Promise<void> },
) {
  const device = await page.context().newCDPSession(page);
  const read = async () => {
    await rest?.();
    return measureData(device);
  };
  let first = 0;
  for (let step = 1; step <= steps; step++) {
    await takeStep();
    if (step === firstSteps) first = await read();
  }
  return (await read()) / first;
}

/**
 * Parts of the heap that aren't counted. Code grows as the browser compiles what runs often (by 0.8 MB here, two thirds
 * of all growth). What is native isn't the script's: above all the record of requests that the debugger keeps.
 */
const NO_DATA = ['code', 'native'];

interface Snapshot {
  snapshot: { meta: { node_fields: string[]; node_types: [string[]] } };
  /** The fields of one node after the other, its type first. */
  nodes: number[];
}

/** Gives the size of the heap's data in bytes. Taking a snapshot collects the garbage. */
async function measureData(device: CDPSession) {
  const chunks: string[] = [];
  const collect = ({ chunk }: { chunk: string }) => chunks.push(chunk);
  device.on('HeapProfiler.addHeapSnapshotChunk', collect);
  await device.send('HeapProfiler.takeHeapSnapshot');
  device.off('HeapProfiler.addHeapSnapshotChunk', collect);

  const { snapshot, nodes }: Snapshot = JSON.parse(chunks.join(''));
  const {
    node_fields: fields,
    node_types: [types],
  } = snapshot.meta;
  const size = fields.indexOf('self_size');
  let sum = 0;
  for (let at = 0; at < nodes.length; at += fields.length) {
    if (!NO_DATA.includes(types[nodes[at] ?? 0] ?? '')) sum += nodes[at + size] ?? 0;
  }
  return sum;
}
