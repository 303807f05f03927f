import { BaseSequencer, type TestSpecification } from 'vitest/node';

/** Small files whose tests take long. */
const LONG = /\/tests\/(finger|slow_answers|taps|truth)\.test\.ts$/;

/** Vitest begins with the largest files. These would begin last, and go on long after all others have ended. */
export default class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const sorted = await super.sort(files);
    const isLong = ({ moduleId }: TestSpecification) => LONG.test(moduleId);
    return [...sorted.filter(isLong), ...sorted.filter((file) => !isLong(file))];
  }
}
