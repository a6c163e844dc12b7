// node scripts/run.mjs cloud_runs [NUMBER] [SEED]: three devices of one account on which somebody works at random, that often.
import { syncAtRandom } from '../tests/harness/random_sync.ts';

console.error = () => {};
console.info = () => {};
const number = Number(process.argv[2] ?? 100);
const first = Number(process.argv[3] ?? Math.floor(Math.random() * 1e6));
let failures = 0;
for (let run = 0; run < number; run++) {
  const seed = first + run;
  const wrong = await syncAtRandom(seed);
  if (wrong.length === 0) continue;
  failures++;
  console.log(`LOST with seed ${seed}:\n${wrong.join('\n')}`);
}
console.log(`${number} runs from seed ${first}, ${failures} failed`);
process.exit(failures > 0 ? 1 : 0);
