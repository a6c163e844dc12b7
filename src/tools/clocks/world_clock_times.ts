import type { DateTime } from '../../base/time/date_time.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import type { ZoneRules } from '../../base/time/zone_rules.ts';
import { findZone } from '../../calendar_core/time/zone_database.ts';
import { formatUtcOffset } from '../../ui_common/pickers/time_zones/zone_labels.ts';
import type { WorldClockSettings } from './world_clock_settings.ts';

/** What the clocks of a city show. */
export interface CityTime {
  readonly name: string;
  readonly time: DateTime;
  /** The difference to UTC: UTC+09:00 */
  readonly offsetText: string;
  readonly isDaylight: boolean;
}

const mostShown = 3;

/** The cities that a card shows at a moment: the chosen one where there is room for one, else the first three. */
export function cityTimesOf(
  { cities, selectedIndex }: WorldClockSettings,
  moment: DateTime,
  hasOne: boolean,
): readonly CityTime[] {
  if (cities.length === 0) return [{ ...timeIn('当地时间', deviceTimeZone(), moment), isDaylight: false }];
  const shown = hasOne ? cities.slice(selectedIndex, selectedIndex + 1) : cities.slice(0, mostShown);
  return shown.flatMap(({ zone, displayName }) => {
    const rules = findZone(zone);
    return rules ? [timeIn(displayName, rules, moment)] : [];
  });
}

function timeIn(name: string, rules: ZoneRules, moment: DateTime): CityTime {
  const { offset, daylight } = rules.entryAt(moment.instant);
  return {
    name,
    time: moment.toZone(rules).asWall(),
    offsetText: formatUtcOffset(offset),
    isDaylight: daylight,
  };
}
