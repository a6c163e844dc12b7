// node scripts/run.mjs calendar_edits [caldav|google|outlook|system] [NUMBER [SEED]]: two copies of the app and another
// program change a calendar server at once, that often, while replies get lost. Prints where they disagree in the end.
import { editCalendar } from '../tests/harness/edit_calendar.ts';
import { editedServers } from '../tests/harness/edited_servers.ts';

for (const level of ['info', 'warn', 'error'] as const) console[level] = () => {};
const given = process.argv.slice(2);
const [, start] = Object.entries(editedServers).find(([kind]) => kind === given[0]) ?? [];
const [number = 200, chosenSeed] = given.slice(start ? 1 : 0).map(Number);
const { seed, there, shown, twice, lost } = await editCalendar(
  start ?? editedServers.caldav,
  number,
  chosenSeed,
);
const differences = [
  ...shown.flatMap(events => [
    ...events.filter(event => !there.includes(event)).map(event => `only in a copy: ${event}`),
    ...there.filter(event => !events.includes(event)).map(event => `missing in a copy: ${event}`),
  ]),
  ...twice.map(name => `twice: ${name}`),
  ...lost.map(line => `lost: ${line}`),
];
console.log(`${number} edits, ${there.length} events, seed ${seed}: ${differences.length} differences`);
for (const difference of differences) console.log(difference);
process.exit(differences.length > 0 ? 1 : 0);
