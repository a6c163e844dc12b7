/*
 * Works out which festivals and solar terms lie ahead, each with its date and its distance from
 * today in days, where 0 is today.
 */
import type { DateTime } from '../../../base/time/date_time.ts';
import type { HolidayCalendar } from '../../../calendar_core/festivals/holiday_calendar.ts';
import type { HolidayItem } from '../../../calendar_core/festivals/holiday_item.ts';
import { solarTermsOfYear } from '../../../calendar_core/lunar/solar_terms.ts';

const daysAhead = 365;

/** A festival of the coming year, on a day that is named after it. */
export interface UpcomingFestival {
  readonly holiday: HolidayItem;
  readonly date: DateTime;
  readonly days: number;
}

export function upcomingFestivals(calendar: HolidayCalendar, today: DateTime): readonly UpcomingFestival[] {
  // Runs from 0 to 364, so a festival on the same date each year is not listed both today and a
  // year later.
  return Array.from({ length: daysAhead }, (_, days) => days).flatMap(days => {
    const date = today.addDays(days);
    const holiday = calendar.mainHolidayOn(date);
    return holiday ? [{ holiday, date, days }] : [];
  });
}

export interface SolarTermDay {
  readonly name: string;
  readonly date: DateTime;
  readonly days: number;
}

/** The solar terms that begin today or within a year. */
export function upcomingSolarTerms(today: DateTime): readonly SolarTermDay[] {
  // Two years are needed because the span crosses New Year: from December 22, 2026, day 365 is
  // December 22, 2027. Terms already past are filtered out.
  return [today.year, today.year + 1]
    .flatMap(year => solarTermsOfYear(year))
    .map(({ name, start }) => ({ name, date: start.date, days: start.date.daysSince(today) }))
    .filter(({ days }) => days >= 0 && days <= daysAhead);
}
