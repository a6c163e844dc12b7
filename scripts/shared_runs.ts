// node scripts/run.mjs shared_runs [NUMBER] [SEED] [TURNS]: people take turns at random at one computer, that often.
import { existsSync } from 'node:fs';
import { shareAtRandom } from '../tests/harness/shared_computer.ts';

// Apps have much to say about what is done to them here.
if (!process.env.LOUD) console.error = () => {};
console.info = () => {};
// Half of the time would go into writing through to a disk, and only apps are killed here.
if (existsSync('/dev/shm')) process.env.TMPDIR = '/dev/shm';
const [number = 50, first = Math.floor(Math.random() * 1e6), turns = 8] = process.argv.slice(2).map(Number);
let failures = 0;
for (let run = 0; run < number; run++) {
  const wrong = await shareAtRandom(first + run, turns);
  if (wrong.length > 0) failures++;
  for (const line of wrong) console.log(line);
  if ((run + 1) % 10 === 0) console.log(`${run + 1} runs, ${failures} failed`);
}
process.exit(failures > 0 ? 1 : 0);
