import type { HolidayItem } from '../../calendar_core/festivals/holiday_item.ts';
import { festivalNameOf } from '../../calendar_core/typed_dates/festival_days.ts';

/** Finds the festival of the user's list that a name means. A shorter or longer name counts if it fits only one. */
export function findHolidayByName(name: string, holidays: readonly HolidayItem[]): HolidayItem | null {
  const wanted = festivalNameOf(name.trim());
  if (wanted === '') return null;
  const namesOf = (holiday: HolidayItem) =>
    [holiday.name, holiday.shortName].map(each => each.trim()).filter(each => each !== '');
  const called = holidays.find(holiday => namesOf(holiday).some(each => festivalNameOf(each) === wanted));
  if (called || wanted.length < 2) return called ?? null;
  const [similar = null, ...others] = holidays.filter(holiday =>
    namesOf(holiday).some(each => each.length > 1 && (each.includes(wanted) || wanted.includes(each))),
  );
  return others.length === 0 ? similar : null;
}
