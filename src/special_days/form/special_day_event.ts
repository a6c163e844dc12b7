import type { DateTime } from '../../base/time/date_time.ts';
import { firstCalendarYear } from '../../calendar_core/days/calendar_dates.ts';
import { LunarDate } from '../../calendar_core/lunar/lunar_date.ts';
import { lunarToSolar } from '../../calendar_core/lunar/lunar_to_solar.ts';
import { lunarYearOf } from '../../calendar_core/lunar/lunar_year_of.ts';
import { type PickedDate, toPickedDate, toSolarDate } from '../../calendar_core/lunar/picked_date.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { isPlausibleBirthYear, SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { specialDateInYear } from '../../calendar_core/recurrence/special_date_in_year.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { EventReminder } from '../../events/model/event_reminder.ts';
import { allDayReminderAt } from '../../events/operations/default_reminders.ts';
import { buildCountdownRepeatRule, firstDayOfRule } from './countdown_repeat.ts';
import {
  type SpecialDayFields,
  shiftReminders,
  specialDayFieldsOf,
  timeOfBirth,
} from './special_day_fields.ts';
import { type SpecialDayKind, specialDayCategoryId } from './special_day_kind.ts';

/** The reminders of a new special day: at nine in the morning. */
export const usualDayReminders: readonly EventReminder[] = [
  new EventReminder({ trigger: allDayReminderAt(0, 9), description: '当天上午9点' }),
];

/** A new special day. Null without a date that could be one. A year of birth that cannot be one counts as unknown. */
export function newSpecialDay(
  kind: SpecialDayKind,
  fields: Partial<SpecialDayFields> & Pick<SpecialDayFields, 'date'>,
  today: DateTime,
): CalendarEvent | null {
  return changeSpecialDay(emptySpecialDay(kind), fields, today);
}

/** A new special day without a name and a date. */
export function emptySpecialDay(kind: SpecialDayKind): CalendarEvent {
  return new CalendarEvent({
    categoryId: specialDayCategoryId(kind),
    allDay: true,
    specialData: new SpecialDateData({ type: kind }),
    reminders: usualDayReminders,
  });
}

/** The event with what the user has changed. All else stays as it is stored. Null for a date that does not exist. */
export function changeSpecialDay(
  event: CalendarEvent,
  changes: Partial<SpecialDayFields>,
  today: DateTime,
): CalendarEvent | null {
  const fields = { ...specialDayFieldsOf(event, today.year), ...changes };
  const { specialData: data } = event;
  const isAnnual = data?.type !== 'anniversary' || fields.milestones.annual;
  const changed = event.copyWith({
    title: changes.name,
    reminders: changes.reminders && shiftReminders(changes.reminders, -timeOfBirth(event)),
    specialData: data?.copyWith({
      coverPresetKey: changes.coverKey,
      anniversary:
        data.type === 'anniversary' && changes.milestones
          ? { ...data.anniversary, ...changes.milestones.toJson() }
          : undefined,
    }),
    // An anniversary that does not return has reminders only for its milestones, which keep them by themselves.
    ...(!isAnnual && (changes.milestones || changes.reminders) && { reminders: [] }),
  });
  if (changes.date !== undefined || changes.repeat) return withDate(changed, fields, today);
  if (!changes.milestones) return changed;
  const recurrence = isAnnual ? (event.recurrence ?? ruleOf(event, fields)) : null;
  return withFirstDay(changed.copyWith({ recurrence }));
}

/**
 * The first day of a special day. Without a year of birth it is the last one, not after this year, on which month and
 * day exist: what begins later would not be on the calendar until then.
 */
export function firstDateOf(kind: SpecialDayKind, date: PickedDate, today: DateTime): DateTime | null {
  const { year: ownYear, month, day: ownDay, isLunar, isLeapMonth } = date;
  if (isYearKnown(kind, ownYear, today)) {
    // People also write the 30th of a month that had only 29 days.
    return isLunar ? lunarToSolar(ownYear, month, ownDay, isLeapMonth) : toSolarDate(date);
  }
  for (let year = date.isLunar ? lunarYearOf(today) : today.year; year >= firstCalendarYear; year--) {
    const day = toSolarDate({ ...date, year });
    if (day) return day;
  }
  return null;
}

/** Whether the year of a date is known. People may know only the day of an anniversary, too. */
function isYearKnown(kind: SpecialDayKind, year: number, today: DateTime): boolean {
  return kind === 'birthday' ? isPlausibleBirthYear(year, today.year) : year > 0;
}

function ruleOf(
  { specialData, recurrence: rule }: CalendarEvent,
  { date, milestones, repeat }: SpecialDayFields,
): RecurrenceRule | null {
  if (specialData?.type === 'countdown') return buildCountdownRepeatRule(repeat, date, rule);
  if (specialData?.type === 'anniversary' && !milestones.annual) return null;
  // A series that was changed from a later year on ends before that, and has to go on doing so.
  return new RecurrenceRule({ frequency: 'yearly', until: rule?.until, count: rule?.count });
}

function withDate(event: CalendarEvent, fields: SpecialDayFields, today: DateTime): CalendarEvent | null {
  const { specialData: data, start: oldStart, end: oldEnd } = event;
  if (!data || data.type === 'none') return event;
  const { date } = fields;
  const recurrence = ruleOf(event, fields);
  const first = date && firstDateOf(data.type, date, today);
  if (!first) return null;
  const year = isYearKnown(data.type, date.year, today) ? date.year : 0;
  const picked = dataOf(data, date, year, recurrence);
  const day = data.type === 'countdown' && recurrence ? firstDayOfRule(recurrence, first, picked) : first;
  const own = toPickedDate(day, date.isLunar);
  const specialData = day.isSameDay(first) ? picked : dataOf(data, own, own.year, recurrence);
  const atTimeOf = (time: DateTime | null) =>
    data.type === 'birthday' && time ? time.addDays(day.daysSince(time)) : day;
  const start = atTimeOf(oldStart);
  const changed = event.copyWith({ start, end: atTimeOf(oldEnd ?? oldStart), specialData, recurrence });
  return withFirstDay(changed.copyWith({ exDates: exDatesOf(changed) }));
}

/** Keeps the first day when no others are left: if that was cancelled, no calendar would show the item. */
function withFirstDay(event: CalendarEvent): CalendarEvent {
  const { start, recurrence, exDates } = event;
  if (recurrence || !start || !exDates) return event;
  return event.copyWith({ exDates: exDates.filter(day => !day.isSameDay(start)) });
}

function dataOf(
  data: SpecialDateData,
  { month, day, isLunar, isLeapMonth }: PickedDate,
  originYear: number,
  rule: RecurrenceRule | null,
): SpecialDateData {
  const lastDay = isLunar && rule?.until ? LunarDate.fromSolar(rule.until.toDeviceTime()) : null;
  return data.copyWith({
    isLunar,
    isLeapMonth,
    endLeapMonth: isLeapMonth,
    repeatEndLeapMonth: lastDay ? lastDay.month < 0 : isLunar && rule?.until ? undefined : false,
    originYear,
    lunarMonth: isLunar ? month : null,
    lunarDay: isLunar ? day : null,
  });
}

/** The cancelled days after the day of the year was changed. A birthday that was cancelled in one year stays so. */
function exDatesOf({ exDates, start, specialData }: CalendarEvent): readonly DateTime[] | undefined {
  if (!exDates?.length || !specialData || !start || specialData.type === 'countdown') return undefined;
  return exDates.flatMap(exDate => {
    const year = specialData.isLunar ? lunarYearOf(exDate) : exDate.year;
    return specialDateInYear(specialData, start, year) ?? [];
  });
}
