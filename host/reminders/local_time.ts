import { instantOfReading } from '../../device/reminders/instant_of_reading.ts';

/** So long a look at the zone holds, in milliseconds. Some machines compare all zones for it, which takes 10. */
const lookHolds = 1_000;
let lookedAt = Number.NEGATIVE_INFINITY;

/** As the zone of this machine is now. */
export function instantInNewestZone(reading: number): number {
  lookAtZone();
  return instantOfReading(reading);
}

function lookAtZone(): void {
  const now = performance.now();
  if (process.env.TZ !== undefined || now - lookedAt < lookHolds) return;
  lookedAt = now;
  // Node.js looks anew when this is set, also to what it was.
  delete process.env.TZ;
}
