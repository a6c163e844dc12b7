/** When the clock of this machine shows a reading that is written as if it were UTC. */
export function instantOfReading(reading: number): number {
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
