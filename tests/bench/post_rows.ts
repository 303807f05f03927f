import { type Measure, median } from './measure';
import { withServer } from './with_server';

/** The time until 60 stored posts are laid out, against the same in plain DOM. */
export const postRows: Measure = {
  aim: 4,
  unit: '',
  async take() {
    const { rows, plain } = await withServer({ big: false }, (page, url) =>
      page.evaluate((url) => parts.timePostRows(url), url),
    );
    return median(rows) / median(plain);
  },
};
