// node scripts/run.mjs period_runs [NUMBER] [SEED]: two or three devices record periods at random, that often.
import { existsSync } from 'node:fs';
import { syncPeriodsAtRandom } from '../tests/harness/sync_periods.ts';

console.error = () => {};
console.info = () => {};
if (existsSync('/dev/shm')) process.env.TMPDIR = '/dev/shm';
const number = Number(process.argv[2] ?? 100);
const first = Number(process.argv[3] ?? Math.floor(Math.random() * 1e6));
let failures = 0;
for (let run = 0; run < number; run++) {
  const wrong = await syncPeriodsAtRandom(first + run);
  if (wrong.length > 0) failures++;
  for (const line of wrong) console.log(line);
  if ((run + 1) % 10 === 0) console.log(`${run + 1} runs, ${failures} failed`);
}
process.exit(failures > 0 ? 1 : 0);
