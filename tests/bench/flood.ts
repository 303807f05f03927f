import { PlainClient } from '@server/testing/plain_client';
import type { ApiChannel } from '@/types/channel';
import type { ApiTeam } from '@/types/team';
import type { ApiUser } from '@/types/user';
import type { HostedApp } from '../hosted_app';
import { measureLongestTask } from './longest_script';
import type { Measure } from './measure';
import { withServer } from './with_server';

const PER_SECOND = 50;
const SECONDS = 20;
const CHANNELS = 10;
const CONVERSATIONS = 150;
const SLOWDOWN = 4;
const TYPED = 'we cast off at nine if the wind holds, so bring the charts';
/** When nothing was asked for so long, all that follows a first load has ended. */
const QUIET_MS = 3000;

/** A slow phone that knows the big server. */
interface Phone {
  app: HostedApp;
  /** The first one is open. */
  channels: ApiChannel[];
  /** They aren't in the list of channels. */
  conversations: ApiChannel[];
  /** Writes a message as somebody else. */
  post(channel: ApiChannel | undefined, message: string): Promise<unknown>;
}

/**
 * The longest task of a slow phone while 50 messages a second come and somebody types: half of them into ten channels, half
 * into conversations that the list of channels doesn't show yet. A busy machine can only lengthen it.
 */
export const flood: Measure = {
  aim: 100,
  unit: 'ms',
  take: () => leastOf(5, (phone) => measureLongestTask(phone.app.page, () => typeInFlood(phone))),
};

/** The longest time from the server's answer for a message in the open channel until that message or a newer one shows. */
export const floodShown: Measure = { aim: 1000, unit: 'ms', take: () => leastOf(3, typeInFlood) };

async function leastOf(rounds: number, measure: (phone: Phone) => Promise<number>) {
  const times = [];
  for (let round = 0; round < rounds; round++) times.push(await withSlowPhone(measure));
  return Math.min(...times);
}

const withSlowPhone = <T>(work: (phone: Phone) => Promise<T>): Promise<T> =>
  withServer({ big: true }, async (page, url, app) => {
    const [ann, bob] = await Promise.all([PlainClient.signIn(url, 'ann'), PlainClient.signIn(url, 'bob')]);
    const channels = await joinChannels(ann, bob);
    const conversations = await beginConversations(ann, bob);
    const [open] = channels;

    await app.signIn(url, 'ann');
    await page.getByText(open?.display_name ?? '', { exact: true }).tap({ timeout: 60_000 });
    await becomeQuiet(app);
    const device = await page.context().newCDPSession(page);
    await device.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN });
    return work({ app, channels, conversations, post: (channel, message) => bob.post(channel?.id ?? '', message) });
  });

/** Lets bob into the channels that ann sees first. */
async function joinChannels(ann: PlainClient, bob: PlainClient): Promise<ApiChannel[]> {
  const [team] = (await ann.ask<ApiTeam[]>('GET', '/users/me/teams')).toSorted(byName);
  const all = await ann.ask<ApiChannel[]>('GET', `/users/me/teams/${team?.id}/channels`);
  const channels = all
    .filter(({ type }) => type === 'O')
    .toSorted(byName)
    .slice(0, CHANNELS);
  await ann.ask('POST', `/teams/${team?.id}/members`, { team_id: team?.id, user_id: bob.id });
  for (const { id } of channels) await ann.ask('POST', `/channels/${id}/members`, { user_id: bob.id });
  return channels;
}

/** Begins group messages of ann, bob and one more. */
async function beginConversations(ann: PlainClient, bob: PlainClient): Promise<ApiChannel[]> {
  const others = await bob.ask<ApiUser[]>('GET', `/users?active=true&per_page=${CONVERSATIONS + 2}`);
  const ids = others.map(({ id }) => id).filter((id) => id !== ann.id && id !== bob.id);
  return Promise.all(
    ids.slice(0, CONVERSATIONS).map((id) => bob.ask<ApiChannel>('POST', '/channels/group', [ann.id, bob.id, id])),
  );
}

const byName = (one: { display_name: string }, other: { display_name: string }) =>
  one.display_name.localeCompare(other.display_name);

async function becomeQuiet({ page }: HostedApp): Promise<void> {
  await new Promise<void>((resolve) => {
    const quiet = setTimeout(resolve, QUIET_MS);
    page.on('request', () => quiet.refresh());
  });
}

async function typeInFlood(phone: Phone): Promise<number> {
  const { page } = phone.app;
  const field = page.getByRole('textbox', { name: `Write to ${phone.channels[0]?.display_name}` });
  await field.focus();
  const typing = page.keyboard.type(TYPED, { delay: (SECONDS * 1000) / TYPED.length });
  const [lag] = await Promise.all([pour(phone), typing]);
  if ((await field.inputValue()) !== TYPED) throw new Error('Keys were lost');
  return lag;
}

async function pour({ app: { page }, channels, conversations, post }: Phone): Promise<number> {
  const start = performance.now();
  const last = PER_SECOND * SECONDS;
  let longest = Promise.resolve(0);
  for (let number = 1; number <= last; number++) {
    const due = start + (number * 1000) / PER_SECOND;
    await new Promise((resolve) => setTimeout(resolve, Math.max(0, due - performance.now())));
    const toCome = last - number;
    const places = toCome % 2 ? conversations : channels;
    const place = places[Math.floor(toCome / 2) % places.length];
    await post(place, `Wave ${number} of the flood`);
    if (place !== channels[0]) continue;
    const sentAt = performance.now();
    longest = longest.then(async (before) => {
      await page.waitForFunction(showsSince, number, { polling: 50, timeout: 120_000 });
      return Math.max(before, performance.now() - sentAt);
    });
  }
  return longest;
}

/** Whether the page shows this wave or a later one. */
const showsSince = (number: number) =>
  [...(document.body.textContent?.matchAll(/Wave (\d+) of/g) ?? [])].some(([, shown]) => Number(shown) >= number);
