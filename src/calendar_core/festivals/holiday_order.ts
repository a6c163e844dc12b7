import { HolidayType } from '../../app_state/enumerations.ts';
import type { HolidayItem } from './holiday_item.ts';
import { holidayDatesInYear } from './holiday_rule.ts';

/** Sorts first what is on the calendar, then what has a star, then by type and by date. */
export function compareHolidays(a: HolidayItem, b: HolidayItem): number {
  return (
    Number(b.enable) - Number(a.enable) ||
    Number(b.isStar) - Number(a.isStar) ||
    HolidayType.indexOf(a.type) - HolidayType.indexOf(b.type) ||
    placeInYear(a) - placeInYear(b) ||
    a.priority - b.priority ||
    a.id - b.id
  );
}

/** Month and day as one number. A date that moves has the place of 2025. */
function placeInYear(holiday: HolidayItem): number {
  const { month, day } = (holiday.type === 'variation' && holidayDatesInYear(holiday, 2025)[0]) || holiday;
  return month * 100 + day;
}
