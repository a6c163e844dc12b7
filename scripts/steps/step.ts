export interface StepResult {
  ok: boolean;
  /** What to read when the step failed. */
  output: string;
  note?: string;
  tests?: TestCounts;
}

export interface TestCounts {
  passed: number;
  failed: number;
  skipped: number;
}

/** Prints the result of each step as it comes, how long it took, and what it has to say if it failed. */
export async function reportSteps(steps: Record<string, Promise<StepResult>>): Promise<StepResult[]> {
  const start = performance.now();
  return Promise.all(
    Object.entries(steps).map(async ([name, step]) => {
      const result = await step;
      const note = result.tests ? describeTests(result.tests) : result.note;
      const seconds = ((performance.now() - start) / 1000).toFixed(0).padStart(4);
      console.log(`${result.ok ? 'ok    ' : 'FAILED'}${seconds} s  ${name}${note ? `: ${note}` : ''}`);
      if (!result.ok) console.log(`\n${result.output.trim()}\n`);
      return result;
    }),
  );
}

export function describeTests({ passed, failed, skipped }: TestCounts): string {
  return `${passed} passed, ${failed} failed${skipped > 0 ? `, ${skipped} skipped` : ''}`;
}

/** Whether a file of this project lies in one of the folders; without folders every file does. */
export function isWithin(folders: string[], file: string): boolean {
  return folders.length === 0 || folders.some(folder => file === folder || file.startsWith(`${folder}/`));
}
