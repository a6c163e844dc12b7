/** When the clock of this machine shows a reading that is written as if it were UTC. */
export function instantOfReading(reading: number): number {
  // Node.js looks at the zone of the machine anew when this is set, also to what it was.
  if (process.env.TZ === undefined) delete process.env.TZ;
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
