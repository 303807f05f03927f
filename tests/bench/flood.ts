import { measureLongestTask } from './longest_script';
import type { Measure } from './measure';
import { type OpenChannel, withOpenChannel } from './with_open_channel';

const MESSAGES = 500;
const DURATION_MS = 10_000;
const POSTS_BEFORE = 100;
const SLOWDOWN = 4;
const TYPED = 'we cast off at nine if the wind holds, so bring the charts';

/** The longest task of a slow phone while 500 messages come in 10 s and somebody types. */
export const flood: Measure = {
  aim: 100,
  unit: 'ms',
  take: () =>
    withOpenChannel(POSTS_BEFORE, async (channel) => {
      const device = await channel.page.context().newCDPSession(channel.page);
      await device.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN });
      return measureLongestTask(channel.page, () => typeInFlood(channel));
    }),
};

/** The time from the server's answer for the last message until it shows. */
export const floodShown: Measure = { aim: 1000, unit: 'ms', take: () => withOpenChannel(POSTS_BEFORE, typeInFlood) };

async function typeInFlood(channel: OpenChannel): Promise<number> {
  const { page, field } = channel;
  const [lag] = await Promise.all([pour(channel), page.keyboard.type(TYPED, { delay: DURATION_MS / TYPED.length })]);
  if ((await field.inputValue()) !== TYPED) throw new Error('Keys were lost');
  return lag;
}

async function pour({ page, post }: OpenChannel): Promise<number> {
  const start = performance.now();
  for (let number = 1; number <= MESSAGES; number++) {
    const due = start + (number * DURATION_MS) / MESSAGES;
    await new Promise((resolve) => setTimeout(resolve, Math.max(0, due - performance.now())));
    await post(`Wave ${number} of the flood`);
  }
  const sentAt = performance.now();
  const isShown = (text: string) => document.body.textContent?.includes(text);
  await page.waitForFunction(isShown, `Wave ${MESSAGES} of`, { polling: 50, timeout: 120_000 });
  return performance.now() - sentAt;
}
