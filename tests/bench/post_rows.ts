import { type Measure, median } from './measure';
import { withServer } from './with_server';

/** 60 stored posts until they are laid out, against the same in plain DOM. */
export const postRows: Measure = {
  aim: 2,
  unit: '',
  async take() {
    const { rows, plain } = await withServer({ big: false }, (page, url) =>
      page.evaluate((url) => parts.timePostRows(url), url),
    );
    return median(rows) / median(plain);
  },
};
