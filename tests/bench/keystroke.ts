import type { Locator } from 'playwright';
import type { Measure } from './measure';
import { withOpenChannel } from './with_open_channel';

const POSTS = 5000;
const ROUNDS = 30;
const SENTENCE = 'we cast off at nine if the wind holds';
/** In ms. No whole number of frames, so that keys fall on every moment of one. */
const BETWEEN_KEYS = 43;

/** The time from a key until it is painted, in a channel with 5,000 posts loaded, against a bare `<textarea>`. */
export const keystroke: Measure = {
  aim: 1.3,
  unit: '',
  take: () =>
    withOpenChannel(POSTS, async ({ page, field }) => {
      const plainPage = await page.context().newPage();
      await plainPage.setContent('<textarea></textarea>');
      const times = { app: [] as number[], plain: [] as number[] };
      for (let round = 0; round < ROUNDS; round++) {
        times.app.push(...(await timeKeys(field)));
        times.plain.push(...(await timeKeys(plainPage.getByRole('textbox'))));
      }
      return mean(times.app) / mean(times.plain);
    }),
};

/** Some keys are painted at once, the others in the next frame. A median falls between the two, and jumps. */
const mean = (times: number[]) => times.reduce((sum, time) => sum + time, 0) / times.length;

/** Gives the time until it is painted for each key of the sentence, in ms. */
async function timeKeys(field: Locator): Promise<number[]> {
  await field.page().bringToFront();
  await field.fill('');
  const timing = await field.evaluateHandle((element: HTMLElement) => {
    const times: Promise<number>[] = [];
    // An urgent task from within a frame is the first to run when the frame has been painted.
    const timeKey = ({ timeStamp }: KeyboardEvent) =>
      new Promise<number>((resolve) => {
        const tell = () => resolve(performance.now() - timeStamp);
        requestAnimationFrame(() => scheduler.postTask(tell, { priority: 'user-blocking' }));
      });
    element.onkeydown = (event) => void times.push(timeKey(event));
    return times;
  });
  await field.pressSequentially(SENTENCE, { delay: BETWEEN_KEYS });
  return timing.evaluate((times) => Promise.all(times));
}
