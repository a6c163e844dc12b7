import { BaseSequencer, type TestSpecification } from 'vitest/node';

/** Files that take long although they are small: begun among the last, each would run on alone. */
const longFiles = [
  'tests/journeys/accessibility.test.ts',
  'tests/journeys/other_browsers.test.ts',
  'tests/journeys/left_pages.test.ts',
  'service/sync/three_devices.test.ts',
  'src/cloud/random_edits.test.ts',
  'src/accounts/sync/random_edits.test.ts',
  '/crash.test.ts',
];

/** Begins with the long files. A new checkout knows no times yet, and takes the others by their size. */
export class LongFilesFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const sorted = await super.sort(files);
    const isLong = ({ moduleId }: TestSpecification) => longFiles.some(name => moduleId.endsWith(name));
    return [...sorted.filter(isLong), ...sorted.filter(file => !isLong(file))];
  }
}
