import type { Clock } from '../time/clock.ts';

export class TimeLimitError extends Error {
  override readonly name = 'TimeLimitError';
}

/** Waits for a job, but fails after so many milliseconds; the job itself goes on. */
export function withTimeLimit<T>(
  clock: Pick<Clock, 'after'>,
  milliseconds: number,
  job: Promise<T>,
): Promise<T> {
  return new Promise((resolve, reject) => {
    const cancel = clock.after(milliseconds, () =>
      reject(new TimeLimitError(`Not done in ${milliseconds} ms`)),
    );
    job.then(resolve, reject).finally(cancel);
  });
}
