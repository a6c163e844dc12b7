// node scripts/run.mjs colleagues [caldav|google|outlook|system] [alone|killed] [NUMBER [SEED]]: a colleague changes a series, and
// the user does so before the next fetch. With "alone" the user changes it several times without a network, with "killed" the
// app is killed amid sending, too. Prints where somebody's change is lost.
import { workBesideColleague } from '../tests/harness/beside_colleague.ts';
import { editedServers } from '../tests/harness/edited_servers.ts';
import { workWhileKilled, workWithoutNetwork } from '../tests/harness/without_network.ts';

for (const level of ['info', 'warn', 'error'] as const) console[level] = () => {};
const given = process.argv.slice(2);
const [, start] = Object.entries(editedServers).find(([kind]) => kind === given[0]) ?? [];
const works = { alone: workWithoutNetwork, killed: workWhileKilled };
const [, work = workBesideColleague] = Object.entries(works).find(([name]) => given.includes(name)) ?? [];
const [number = 100, first = 1] = given.map(Number).filter(value => !Number.isNaN(value));
let failures = 0;
for (let seed = first; seed < first + number; seed++) {
  const differences = await work(start ?? editedServers.caldav, seed).catch(error => [`${seed}: ${error}`]);
  if (differences.length > 0) failures++;
  for (const difference of differences) console.log(difference);
}
console.log(`${number} meetings, ${failures} with differences`);
process.exit(failures > 0 ? 1 : 0);
