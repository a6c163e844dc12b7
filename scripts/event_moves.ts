// node scripts/run.mjs event_moves [FROM TO]: moves events between calendars (local, caldav, google, outlook), each
// time with another fault: the app ends at one of its waits, or a reply is lost. Prints how many faults were tried.
import { breakMoveOff, type Place } from '../tests/harness/move_event.ts';

for (const level of ['info', 'warn', 'error'] as const) console[level] = () => {};
const places: readonly Place[] = ['local', 'caldav', 'google', 'outlook'];
const [wantedFrom, wantedTo] = process.argv.slice(2);
let failures = 0;
for (const from of places) {
  for (const to of places) {
    const isWanted = (wantedFrom ?? from) === from && (wantedTo ?? to) === to;
    if (!isWanted || (from === to && from !== 'caldav')) continue;
    for (const repeats of [false, true]) {
      for (const fault of ['death', 'loss'] as const) {
        let last = 0;
        try {
          while (await breakMoveOff({ from, to, repeats }, fault, last)) last++;
        } catch (error) {
          failures++;
          console.log(`${from} to ${to} at ${last}:`, error);
        }
        console.log(`${from} to ${to}, ${repeats ? 'series' : 'single'}, ${fault}: ${last}`);
      }
    }
  }
}
process.exit(failures > 0 ? 1 : 0);
