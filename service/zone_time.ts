import { DateTime } from '../src/base/time/date_time.ts';
import { utcRules, type ZoneRules } from '../src/base/time/zone_rules.ts';
import { findZone } from '../src/calendar_core/time/zone_database.ts';

const defaultZone = 'Asia/Shanghai';

/** The zone by which a device's times are told: its own where that is known. */
export function knownZone(zone: string): string {
  return findZone(zone) ? zone : defaultZone;
}

export function rulesOf(zone: string): ZoneRules {
  return findZone(zone) ?? utcRules;
}

/** What a clock of the zone shows at that moment. */
export function timeIn(zone: string, instant: number): DateTime {
  return DateTime.inZone(instant, rulesOf(zone)).asWall();
}
