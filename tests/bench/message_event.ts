import { type Measure, median } from './measure';
import { withServer } from './with_server';

/** The time from a message event until it is in the store, against the same SQL statements run bare. */
export const messageEvent: Measure = {
  aim: 2,
  unit: '',
  async take() {
    const { event, bare } = await timeMessages();
    return median(event) / median(bare);
  },
};

/** The time from the store to a live list. It has to be within one frame. */
export const messageShown: Measure = {
  aim: 16,
  unit: 'ms',
  take: async () => median((await timeMessages()).shown),
};

const timeMessages = () =>
  withServer({ big: false }, (page, url) => page.evaluate((url) => parts.timeMessageEvents(url), url));
