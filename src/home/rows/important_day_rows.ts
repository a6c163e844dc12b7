/*
 * Turns festivals, solar terms and the user's special days into rows ordered by how near their day
 * is. The festival rows are built first and then passed to the builder for important days, which
 * mixes them with birthdays, anniversaries and countdowns and sorts again. Both orders read the
 * date of a row, while its trailing text counts the days from the same `today`. Nothing is
 * remembered between calls, so both lists have to be built anew once the day changes.
 */
import type { DateTime } from '../../base/time/date_time.ts';
import { monthDayText } from '../../calendar_core/days/date_texts.ts';
import type { HolidayCalendar } from '../../calendar_core/festivals/holiday_calendar.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { buildAnniversaryEntries } from '../../events/special_days/anniversaries.ts';
import { buildBirthdayEntries } from '../../events/special_days/birthdays.ts';
import { buildCountdownEntries } from '../../events/special_days/countdowns.ts';
import type { SpecialDayEntry } from '../../events/special_days/special_day_entry.ts';
import { festivalColor, solarTermColor } from '../../special_days/festivals/festival_color.ts';
import { upcomingSolarTerms } from '../../special_days/festivals/overview/coming_days.ts';
import type { SpecialDayKind } from '../../special_days/form/special_day_kind.ts';
import type { SummaryRow } from './summary_row.ts';

/** All festivals and solar terms up to the same day of the next year. */
export function buildFestivalRows(today: DateTime, calendar: HolidayCalendar): readonly SummaryRow[] {
  const festivals = calendar
    .holidaysBetween(today, today.with({ year: today.year + 1 }))
    .map(({ holiday, date }) => {
      return festivalRow(holiday.name, date, today, false);
    });
  const solarTerms = upcomingSolarTerms(today).map(({ name, date }) => festivalRow(name, date, today, true));
  // A festival may have the name of a solar term, and then takes its place.
  const byKey = new Map([...solarTerms, ...festivals].map(row => [row.key, row]));
  // In a Map the later of two equal keys wins, so the festivals have to be spread after the solar
  // terms. The key holds name and date, so namesakes on different days both stay.
  return [...byKey.values()].sort(compareByNearness(today));
}

/** The user's own special days and the festivals. What is over stands last, the latest first. */
export function buildImportantDayRows(
  today: DateTime,
  events: readonly CalendarEvent[],
  festivals: readonly SummaryRow[],
  expander: RecurrenceExpander,
): readonly SummaryRow[] {
  // Only anniversaries are dropped once they are over. A countdown with negative `daysLeft` stays
  // and says how long ago it was.
  const anniversaries = buildAnniversaryEntries(events, today).filter(({ daysLeft }) => daysLeft >= 0);
  const own = [
    ...buildBirthdayEntries(events, today).map(entry => specialDayRow('birthday', entry)),
    ...anniversaries.map(entry => specialDayRow('anniversary', entry)),
    ...buildCountdownEntries(events, today, expander).map(entry => specialDayRow('countdown', entry)),
  ];
  return [...own, ...festivals].sort(compareByNearness(today));
}

/**
 * Compares first whether a day is over, then how far away it is in either direction: 3, -400, 0
 * and -1 become 0, 3, -1, -400. A row without a date counts as today.
 */
function compareByNearness(today: DateTime) {
  const daysAway = ({ date }: SummaryRow) => date?.daysSince(today) ?? 0;
  return (a: SummaryRow, b: SummaryRow) =>
    Number(daysAway(a) < 0) - Number(daysAway(b) < 0) || Math.abs(daysAway(a)) - Math.abs(daysAway(b));
}

function relativeDaysText(days: number): string {
  if (days === 0) return '今天';
  return days < 0 ? `已过 ${-days} 天` : `${days} 天`;
}

function festivalRow(name: string, date: DateTime, today: DateTime, isSolarTerm: boolean): SummaryRow {
  return {
    key: `${name} ${date.formatDateKey()}`,
    title: name,
    line: `${isSolarTerm ? '节气' : '节日'} · ${monthDayText(date)}`,
    trailing: relativeDaysText(date.daysSince(today)),
    isStarred: false,
    color: isSolarTerm ? solarTermColor : festivalColor,
    source: { kind: 'festival', date, isSolarTerm },
    date,
  };
}

/**
 * The type is part of the key, so that it cannot equal the key of another kind of day with the
 * same id.
 */
function specialDayRow(type: SpecialDayKind, { item, nextDate, daysLeft }: SpecialDayEntry): SummaryRow {
  return {
    key: `${type} ${item.id}`,
    title: item.title,
    line: `${type === 'birthday' ? '生日 · ' : ''}${monthDayText(nextDate)}`,
    trailing: relativeDaysText(daysLeft),
    isStarred: false,
    color: null,
    source: { kind: 'specialDay', id: item.id, type },
    date: nextDate,
  };
}
