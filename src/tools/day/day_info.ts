import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { dayYiJi } from '../../calendar_core/almanac/day_activities.ts';
import { constellationOf } from '../../calendar_core/days/constellation.ts';
import { statutoryDayTableKey } from '../../calendar_core/days/statutory_day_table.ts';
import { lunarFestivalsOf, solarFestivalsOf } from '../../calendar_core/festivals/day_festivals.ts';
import { festivalWindowOf } from '../../calendar_core/festivals/festival_windows.ts';
import { LunarDate } from '../../calendar_core/lunar/lunar_date.ts';
import { specialDayLabel } from '../../calendar_ui/day/item_labels.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { holidayCategoryId } from '../../events/range/builtin_day_key.ts';
import { dailyMotto, type MottoEntry } from './daily_motto.ts';

export interface DayInfo {
  /** Null for days that the lunar calendar does not know. */
  readonly lunarDate: LunarDate | null;
  readonly constellation: string;
  /** Festivals, the solar term, birthdays and the like. */
  readonly labels: readonly string[];
  readonly yi: readonly string[];
  readonly ji: readonly string[];
  readonly motto: MottoEntry;
  readonly kind: 'workday' | 'makeUpWorkday' | 'dayOff';
}

export function dayInfoFor(services: Services, { date }: DateTime): DayInfo {
  const lunarDate = LunarDate.fromSolar(date);
  const { yi, ji } = lunarDate ? dayYiJi(lunarDate) : { yi: [], ji: [] };
  const isWorkday = services.get(statutoryDayTableKey).isLegalWorkday(date);
  return {
    lunarDate,
    constellation: constellationOf(date),
    labels: labelsOf(services, date, lunarDate),
    yi: yi.filter(isActivity),
    ji: ji.filter(isActivity),
    motto: dailyMotto(date),
    kind: !isWorkday ? 'dayOff' : date.weekday > 5 ? 'makeUpWorkday' : 'workday',
  };
}

const isActivity = (name: string) => name !== '无';

function labelsOf(services: Services, date: DateTime, lunarDate: LunarDate | null): readonly string[] {
  const items = services
    .get(agendaItemsKey)
    .viewEntriesOfRange(date, date)
    .filter(
      ({ categoryId, specialData }) => categoryId === holidayCategoryId || specialDayLabel(specialData),
    );
  const names = new Set([
    ...(festivalWindowOf(date)?.holiday.split('·') ?? []),
    ...(lunarDate ? lunarFestivalsOf(lunarDate) : []),
    ...solarFestivalsOf(date),
    lunarDate?.solarTermName ?? '',
    ...items.map(({ title }) => title),
  ]);
  // 国庆 beside 国庆节 says nothing more.
  return [...names].filter(name => name !== '' && !names.has(`${name}节`));
}
