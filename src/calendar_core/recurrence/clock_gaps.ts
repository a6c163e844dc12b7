import type { ZoneRules } from '../../base/time/zone_rules.ts';

/** Clock readings, as if they were UTC, that a zone skips when its clocks go forward. */
interface ClockGap {
  readonly start: number;
  readonly end: number;
}

const dayMs = 86_400_000;
const gapsByZone = new WeakMap<ZoneRules, readonly ClockGap[]>();

/** The days from `firstDay` to `lastDay` (since 1970-01-01) on which the zone's clocks never show this time. */
export function daysWithoutTime(
  zone: ZoneRules,
  timeOfDay: number,
  firstDay: number,
  lastDay: number,
): readonly number[] {
  const days: number[] = [];
  for (const { start, end } of clockGapsOf(zone)) {
    const day = Math.ceil((start - timeOfDay) / dayMs);
    if (day >= firstDay && day <= lastDay && day * dayMs + timeOfDay < end) days.push(day);
  }
  return days;
}

function clockGapsOf(zone: ZoneRules): readonly ClockGap[] {
  const known = gapsByZone.get(zone);
  if (known) return known;
  const gaps = zone.transitions
    .slice(1)
    .map(instant => ({ start: instant + zone.offsetAt(instant - 1), end: instant + zone.offsetAt(instant) }))
    .filter(({ start, end }) => start < end);
  gapsByZone.set(zone, gaps);
  return gaps;
}
