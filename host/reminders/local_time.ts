/** So long a look at the zone holds, in milliseconds. Some machines compare all zones for it, which takes 10. */
const lookHolds = 1_000;
let lookedAt = Number.NEGATIVE_INFINITY;

/** When the clock of this machine shows a reading that is written as if it were UTC. */
export function instantOfReading(reading: number): number {
  lookAtZone();
  const shown = new Date(reading);
  return new Date(
    shown.getUTCFullYear(),
    shown.getUTCMonth(),
    shown.getUTCDate(),
    shown.getUTCHours(),
    shown.getUTCMinutes(),
    shown.getUTCSeconds(),
  ).getTime();
}

function lookAtZone(): void {
  const now = performance.now();
  if (process.env.TZ !== undefined || now - lookedAt < lookHolds) return;
  lookedAt = now;
  // Node.js looks anew when this is set, also to what it was.
  delete process.env.TZ;
}
