// node scripts/run.mjs cloud_runs [NUMBER] [SEED] [WORD] [sign_outs]: does so many runs, in each of which
// somebody works at random on three devices of one account. With a word of `randomWorks` mostly on that. With sign_outs,
// devices leave the account and return. With season, two devices change the days of weekly events.
import { existsSync } from 'node:fs';
import { changeSeasonAtRandom } from '../tests/harness/random_season.ts';
import { syncAtRandom } from '../tests/harness/random_sync.ts';

// Apps have much to say about what is done to them here.
if (!process.env.LOUD) console.error = () => {};
console.info = () => {};
// Half of the time would go into writing through to a disk, and only apps are killed here.
if (existsSync('/dev/shm')) process.env.TMPDIR = '/dev/shm';
const number = Number(process.argv[2] ?? 100);
const first = Number(process.argv[3] ?? Math.floor(Math.random() * 1e6));
const words = process.argv.slice(4);
const signsOut = words.includes('sign_outs');
const about = words.find(word => word !== 'sign_outs');
let failures = 0;
for (let run = 0; run < number; run++) {
  const seed = first + run;
  const wrong = await (about === 'season'
    ? changeSeasonAtRandom(seed)
    : syncAtRandom(seed, 80, { about, signsOut }));
  if (wrong.length > 0) failures++;
  for (const line of wrong) console.log(line);
  if ((run + 1) % 10 === 0) console.log(`${run + 1} runs, ${failures} failed`);
}
process.exit(failures > 0 ? 1 : 0);
