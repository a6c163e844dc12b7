// node scripts/run.mjs reminder_runs [NUMBER] [SEED]: somebody works at random on two devices that report reminders, that
// often. Each reminder must be mailed once, and no other.
import { remindAtRandom } from '../tests/harness/random_reminders.ts';

console.error = () => {};
console.info = () => {};
const number = Number(process.argv[2] ?? 100);
const first = Number(process.argv[3] ?? Math.floor(Math.random() * 1e6));
let failures = 0;
for (let run = 0; run < number; run++) {
  const wrong = await remindAtRandom(first + run);
  if (wrong.length > 0) failures++;
  for (const line of wrong) console.log(line);
  if ((run + 1) % 10 === 0) console.log(`${run + 1} runs, ${failures} failed`);
}
process.exit(failures > 0 ? 1 : 0);
