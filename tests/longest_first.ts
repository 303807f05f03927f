import { BaseSequencer, type TestSpecification } from 'vitest/node';

/**
 * Starts the test first that takes by far the longest. Vitest begins with the largest files, and this one is small: the
 * others would have ended long before it.
 */
export default class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const isLongest = ({ moduleId }: TestSpecification) => moduleId.endsWith('/tests/truth.test.ts');
    const sorted = await super.sort(files);
    return [...sorted.filter(isLongest), ...sorted.filter((file) => !isLongest(file))];
  }
}
