const seconds = [1, 5, 15, 60, 300];

export const longestRetryDelay = 300_000;

/** Milliseconds from a failure to the next try. `failures` are those before it. */
export function retryDelay(failures: number): number {
  return (seconds[failures] ?? 300) * 1000;
}
