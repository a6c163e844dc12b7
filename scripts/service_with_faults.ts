// node scripts/run.mjs service_with_faults: the service for trying out by hand, with an address for each of the copies
// A, B and C of the app. Lines in its terminal make it fail for one of them: docs/guide/service.md.
import { createInterface } from 'node:readline';
import { ServiceForCopies } from './copies/service_for_copies.ts';

const copies = await ServiceForCopies.start(['A', 'B', 'C']);
copies.printStarts();
createInterface({ input: process.stdin }).on('line', line => console.log(copies.obey(line.trim())));
for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, () => void copies.service.stop().then(() => process.exit()));
}
