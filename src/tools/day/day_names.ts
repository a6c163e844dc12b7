import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { constellationOf } from '../../calendar_core/days/constellation.ts';
import { lunarFestivalsOf, solarFestivalsOf } from '../../calendar_core/festivals/day_festivals.ts';
import { eachFestivalOnce } from '../../calendar_core/festivals/festival_names.ts';
import { festivalWindowOf } from '../../calendar_core/festivals/festival_windows.ts';
import { LunarDate } from '../../calendar_core/lunar/lunar_date.ts';
import { specialDayLabel } from '../../calendar_ui/day/item_labels.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { holidayCategoryId } from '../../events/range/builtin_day_key.ts';

export interface DayNames {
  /** Null for days that the lunar calendar does not know. */
  readonly lunarDate: LunarDate | null;
  readonly constellation: string;
  /** Festivals, the solar term, birthdays and the like. */
  readonly labels: readonly string[];
}

/** What a day is called: all that can be said of it without the table of the almanac. */
export function dayNamesFor(services: Services, { date }: DateTime): DayNames {
  const lunarDate = LunarDate.fromSolar(date);
  return { lunarDate, constellation: constellationOf(date), labels: labelsOf(services, date, lunarDate) };
}

function labelsOf(services: Services, date: DateTime, lunarDate: LunarDate | null): readonly string[] {
  const items = services
    .get(agendaItemsKey)
    .viewEntriesOfRange(date, date)
    .filter(
      ({ categoryId, specialData }) => categoryId === holidayCategoryId || specialDayLabel(specialData),
    );
  return eachFestivalOnce([
    ...(festivalWindowOf(date)?.holiday.split('·') ?? []),
    ...(lunarDate ? lunarFestivalsOf(lunarDate) : []),
    ...solarFestivalsOf(date),
    lunarDate?.solarTermName ?? '',
    ...items.map(({ title }) => title),
  ]);
}
