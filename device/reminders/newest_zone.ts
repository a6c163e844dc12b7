import { ZoneRules } from '../../src/base/time/zone_rules.ts';
import { findZone } from '../../src/calendar_core/time/zone_database.ts';

/** Milliseconds for which a look at the zone holds: some machines compare all zones for it, which takes them 10 ms. */
const lookHolds = 1_000;
const microsPerMinute = 60_000_000;
let lookedAt = Number.NEGATIVE_INFINITY;
let zone: ZoneRules | null = null;

/** The zone to which the device is set now, by the rules that windows go by: those of the device may be years old. */
export function newestZone(lookAnew = () => {}): ZoneRules {
  const now = performance.now();
  if (zone && now - lookedAt < lookHolds) return zone;
  lookedAt = now;
  lookAnew();
  const name = new Intl.DateTimeFormat().resolvedOptions().timeZone;
  if (name !== zone?.name) {
    zone = findZone(name) ?? ZoneRules.fixed(name, -new Date().getTimezoneOffset() * microsPerMinute);
  }
  return zone;
}
