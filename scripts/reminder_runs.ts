// node scripts/run.mjs reminder_runs [NUMBER] [SEED]: somebody works at random on two devices that report reminders, lives beside
// a closed phone, and flies with one, that often. Each reminder must be told in time, once, and no other.
import { flyAtRandom } from '../tests/harness/random_flights.ts';
import { remindAtRandom } from '../tests/harness/random_reminders.ts';
import { liveAtRandom } from '../tests/harness/random_weeks.ts';

console.error = () => {};
console.info = () => {};
const number = Number(process.argv[2] ?? 100);
const first = Number(process.argv[3] ?? Math.floor(Math.random() * 1e6));
let failures = 0;
for (let run = 0; run < number; run++) {
  const wrong: string[] = [];
  for (const live of [remindAtRandom, liveAtRandom, flyAtRandom]) wrong.push(...(await live(first + run)));
  if (wrong.length > 0) failures++;
  for (const line of wrong) console.log(line);
  if ((run + 1) % 10 === 0) console.log(`${run + 1} runs, ${failures} failed`);
}
process.exit(failures > 0 ? 1 : 0);
