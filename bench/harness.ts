/** Runs some work several times and prints its median. */
export type Measure = (name: string, work: () => unknown, runs?: number) => Promise<void>;

/** What a file `NAME.bench.ts` exports: it sets up what it needs, measures, and cleans up. */
export type Bench = (measure: Measure) => Promise<void>;

export const measure: Measure = async (name, work, runs = 15) => {
  await work();
  const reference = await medianTime(fixedWork, runs);
  const time = await medianTime(work, runs);
  console.log(`${digits(time).padStart(9)} ms ${digits(time / reference).padStart(8)} x  ${name}`);
};

/** Prints what was measured elsewhere, such as in a page. */
export function printMedian(name: string, times: readonly number[]): void {
  console.log(`${digits(medianOf(times)).padStart(9)} ms             ${name}`);
}

/** How long the window could not answer, at most. */
export async function longestPause(work: () => Promise<unknown>): Promise<number> {
  let longest = 0;
  let last = performance.now();
  const timer = setInterval(() => {
    const now = performance.now();
    longest = Math.max(longest, now - last);
    last = now;
  }, 1);
  await work();
  clearInterval(timer);
  return longest;
}

function digits(value: number): string {
  return value.toFixed(value < 1 ? 3 : 1);
}

async function medianTime(work: () => unknown, runs: number): Promise<number> {
  const times: number[] = [];
  for (let run = 0; run < runs; run++) {
    const start = performance.now();
    await work();
    times.push(performance.now() - start);
  }
  return medianOf(times);
}

function medianOf(times: readonly number[]): number {
  return [...times].sort((a, b) => a - b)[Math.floor(times.length / 2)] ?? Number.NaN;
}

/** Work that is always the same, so that figures of two machines, or of a busy and a quiet hour, can be compared. */
function fixedWork(): void {
  let seed = 1;
  const rows = Array.from({ length: 20_000 }, () => {
    seed = (seed * 48_271) % 2_147_483_647;
    return { id: seed, title: `row ${seed}` };
  });
  const copy: typeof rows = JSON.parse(JSON.stringify(rows));
  copy.sort((a, b) => a.id - b.id);
}
