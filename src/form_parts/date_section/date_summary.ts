/*
 * Writes the dates of an item as one line of text. All-day and lunar dates, and those in the
 * device's own zone, go straight to editorDateLabel; the rest are put together here from start,
 * end and zone labels.
 */
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import { clockText } from '../../calendar_core/days/date_texts.ts';
import { endTimezoneOf, pickEndTimezoneDefinition } from '../../calendar_core/recurrence/repeating_item.ts';
import { editorDateLabel } from '../../events/texts/item_time_text.ts';
import { zoneLabel } from '../../ui_common/pickers/time_zones/zone_labels.ts';
import type { ItemDates } from './item_dates.ts';

/** The dates of an item in one line: "3月5日 周四 09:00 - 10:30". Zones are named when one of them is not the device's. */
export function dateSummary(dates: ItemDates, currentYear: number): string {
  const { start, end, allDay, startTimezone, startTimezoneDefinition, specialData } = dates;
  if (!start) return '';
  const isLunar = specialData?.isLunar ?? false;
  const last = end ?? start;
  const endTimezone = endTimezoneOf(dates);
  // An unset zone does not count as elsewhere.
  const isElsewhere = [startTimezone, endTimezone].some(zone => zone && zone !== deviceTimeZone().name);
  if (allDay || isLunar || !isElsewhere)
    return editorDateLabel({ start, end, allDay }, { currentYear, isLunar });

  const startZone = startTimezone
    ? zoneLabel(startTimezone, start, { definition: startTimezoneDefinition })
    : '';
  const definition = pickEndTimezoneDefinition(dates);
  const endZone = endTimezone ? zoneLabel(endTimezone, last, { definition }) : '';
  const isOneYear = last.year === start.year;
  // Dates in two different years both pass 0 as the current year, so neither is treated as lying
  // in it.
  const moment = (time: typeof start, year: number) =>
    editorDateLabel({ start: time, end: null, allDay }, { currentYear: isOneYear ? year : 0 });
  const from = moment(start, currentYear);
  // Equal clock times are one moment only if the zone labels match too: 13:00 in Shanghai and
  // 13:00 in Los Angeles remain a range.
  if (last.equals(start) && startZone === endZone) return `${from} ${startZone}`;
  const until = last.isSameDay(start) ? clockText(last) : moment(last, last.year);
  // A shared zone is named once, after the end.
  return `${from}${startZone === endZone ? '' : ` ${startZone}`} - ${until} ${endZone}`;
}
