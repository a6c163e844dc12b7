import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { constellationOf } from '../../calendar_core/days/constellation.ts';
import { lunarFestivalsOf, solarFestivalsOf } from '../../calendar_core/festivals/day_festivals.ts';
import { eachFestivalOnce } from '../../calendar_core/festivals/festival_names.ts';
import { festivalWindowOf } from '../../calendar_core/festivals/festival_windows.ts';
import { holidayManagerKey } from '../../calendar_core/festivals/holiday_manager.ts';
import { LunarDate } from '../../calendar_core/lunar/lunar_date.ts';
import { specialDayLabel } from '../../calendar_ui/day/item_labels.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';

export interface DayNames {
  /** The lunar date; null for days that the lunar calendar does not know. */
  readonly lunarDate: LunarDate | null;
  readonly constellation: string;
  /** Festivals, the solar term, birthdays and the like. */
  readonly labels: readonly string[];
}

/** All that can be said of a day without the table of the almanac. */
export function dayNamesFor(services: Services, { date }: DateTime): DayNames {
  const lunarDate = LunarDate.fromSolar(date);
  return { lunarDate, constellation: constellationOf(date), labels: labelsOf(services, date, lunarDate) };
}

function labelsOf(services: Services, date: DateTime, lunarDate: LunarDate | null): readonly string[] {
  const holidays = services.get(holidayManagerKey).calendar;
  const items = services
    .get(agendaItemsKey)
    .viewEntriesOfRange(date, date)
    .filter(({ specialData }) => specialDayLabel(specialData));
  return eachFestivalOnce([
    ...(festivalWindowOf(date)?.holiday.split('·') ?? []),
    ...(lunarDate ? lunarFestivalsOf(lunarDate) : []),
    ...solarFestivalsOf(date),
    // Festivals count also while the calendar 节日 is hidden.
    ...holidays.holidaysBetween(date, date).map(({ holiday }) => holiday.name),
    lunarDate?.solarTermName ?? '',
    ...items.map(({ title }) => title),
  ]);
}
