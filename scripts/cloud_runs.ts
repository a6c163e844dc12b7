// node scripts/run.mjs cloud_runs [NUMBER] [SEED] [WORD]: somebody works at random on three devices of one account, that often.
// With a word of `randomWorks` mostly on that.
import { syncAtRandom } from '../tests/harness/random_sync.ts';

// Apps have much to say about what is done to them here.
console.error = () => {};
console.info = () => {};
const number = Number(process.argv[2] ?? 100);
const first = Number(process.argv[3] ?? Math.floor(Math.random() * 1e6));
const about = process.argv[4];
let failures = 0;
for (let run = 0; run < number; run++) {
  const wrong = await syncAtRandom(first + run, 80, { about });
  if (wrong.length > 0) failures++;
  for (const line of wrong) console.log(line);
  if ((run + 1) % 10 === 0) console.log(`${run + 1} runs, ${failures} failed`);
}
process.exit(failures > 0 ? 1 : 0);
