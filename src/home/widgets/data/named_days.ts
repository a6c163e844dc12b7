/*
 * Turns stored events and the holiday calendar into the special days that widgets show, with a
 * title, a count of days from today, a date text, a tag and a target to open. Birthdays,
 * anniversaries and countdowns are built as entries from the event store and then pass through one
 * shared helper. Festivals take a path of their own: holidays and then solar terms are gathered by
 * title, and sorted once both are in.
 */
import type { DateTime } from '../../../base/time/date_time.ts';
import { monthDayText } from '../../../calendar_core/days/date_texts.ts';
import { holidayManagerKey } from '../../../calendar_core/festivals/holiday_manager.ts';
import { formatCalendarDateLabel, toPickedDate } from '../../../calendar_core/lunar/picked_date.ts';
import { recurrenceExpanderKey } from '../../../calendar_core/recurrence/recurrence_expander.ts';
import { buildAnniversaryEntries } from '../../../events/special_days/anniversaries.ts';
import { buildBirthdayEntries } from '../../../events/special_days/birthdays.ts';
import { buildCountdownEntries } from '../../../events/special_days/countdowns.ts';
import { pickedDateOf } from '../../../events/special_days/special_dates.ts';
import type { SpecialDayEntry } from '../../../events/special_days/special_day_entry.ts';
import { eventManagerKey } from '../../../events/store/event_manager.ts';
import { upcomingSolarTerms } from '../../../special_days/festivals/overview/coming_days.ts';
import type { WidgetSpecialDay } from '../kinds/widget_content.ts';
import type { WidgetDataInput } from './widget_data_input.ts';

type Days = readonly WidgetSpecialDay[];

export function birthdays({ services, now }: WidgetDataInput): Days {
  const { events } = services.get(eventManagerKey);
  // The age is left out while it is zero. For a birth in 1970 the tag in 2027 is 57岁.
  return buildBirthdayEntries(events, now.date).map(entry =>
    specialDay('birthday', entry, entry.zhouSui > 0 ? `${entry.zhouSui}岁` : ''),
  );
}

export function anniversaries({ services, now }: WidgetDataInput): Days {
  const { events } = services.get(eventManagerKey);
  return buildAnniversaryEntries(events, now.date).map(entry => {
    const { milestone, nextDate, years } = entry;
    // Zero years give an empty tag. A milestone replaces the tag and the date but keeps the days
    // of the entry: with a start 95 days ago and a milestone of 100, the result is 5 days and
    // 100天.
    const day = specialDay('remember', entry, years > 0 ? `${years}周年` : '');
    // A milestone is on a day of its own, not on that of the anniversary.
    return milestone ? { ...day, date: monthDayText(nextDate), tag: `${milestone.milestoneDays}天` } : day;
  });
}

/** The countdowns. The small widget shows a single day, so there what is over is left out. */
export function countdowns({ services, now, size }: WidgetDataInput): Days {
  const { events } = services.get(eventManagerKey);
  // Zero days left passes the filter, so the small widget still shows a countdown on its very day.
  return buildCountdownEntries(events, now.date, services.get(recurrenceExpanderKey))
    .filter(({ item, daysLeft }) => item.title.trim() !== '' && (size !== 'small' || daysLeft >= 0))
    .map(entry => specialDay('countdown', entry, '倒数日'));
}

function specialDay(
  type: 'birthday' | 'remember' | 'countdown',
  { item, nextDate, daysLeft }: SpecialDayEntry,
  tag: string,
): WidgetSpecialDay {
  const { id, title, specialData, start } = item;
  // Decides both which date is named and whether its year is shown. An event without special data
  // or without a start falls back on the next date, whatever its type.
  const isCountdown = type === 'countdown';
  // A birthday always names the date of birth, a countdown its next date.
  const date =
    specialData && start && !isCountdown
      ? pickedDateOf(specialData, start)
      : toPickedDate(nextDate, specialData?.isLunar);
  return {
    ...{ key: id, title: title.trim(), days: daysLeft, tag },
    date: formatCalendarDateLabel(date, { prefix: false, year: isCountdown }),
    target: { type, id },
  };
}

/** Festivals of the user's list, and solar terms, each on its next day. */
export function festivals({ services, now }: WidgetDataInput): Days {
  const today = now.date;
  const { calendar } = services.get(holidayManagerKey);
  // Keyed by title, so a festival that falls in both years takes one place. The star stays beside
  // the day because it serves the sorting alone.
  const next = new Map<string, { readonly day: WidgetSpecialDay; readonly isStarred: boolean }>();
  const add = (title: string, date: DateTime, tag: string, isStarred: boolean) => {
    // The first date given for a title wins. That is the next one as long as the holidays come in
    // order of date.
    if (next.has(title)) return;
    const day = { title, tag, days: date.daysSince(today), date: monthDayText(date) };
    const target = { type: 'holiday', day: date.epochDay } as const;
    next.set(title, { day: { ...day, key: title, target }, isStarred });
  };
  // Two years, since 春节 may be more than one away.
  const lastDay = today.with({ year: today.year + 1, month: 12, day: 31 });
  for (const { holiday, date } of calendar.holidaysBetween(today, lastDay)) {
    if (holiday.type !== 'remember') add(holiday.name, date, '节日', holiday.isStar);
  }
  // This has to run after the holidays, since the check looks for titles they have put in the map.
  for (const { name, date } of upcomingSolarTerms(today)) {
    // 清明 is in the list already when 清明节 is.
    if (!next.has(`${name}节`)) add(name, date, '节气', false);
  }
  // Starred festivals come first however far off they are, and within each group the nearest day
  // leads.
  return [...next.values()]
    .sort((a, b) => Number(b.isStarred) - Number(a.isStarred) || a.day.days - b.day.days)
    .map(({ day }) => day);
}
