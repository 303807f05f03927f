import { type Measure, median } from './measure';

const ROUNDS = 9;

/** The time for 10,000 posts through the operator, against the same rows sent to the engine in one call. */
export const storePosts: Measure = {
  aim: 2,
  unit: '',
  async take({ page }) {
    const operator: number[] = [];
    const engine: number[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      const { operatorTime, engineTime } = await page.evaluate(() => parts.timeStoringPosts());
      operator.push(operatorTime);
      engine.push(engineTime);
    }
    return median(operator) / median(engine);
  },
};
