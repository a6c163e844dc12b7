import type { DateTime } from '../../base/time/date_time.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import { microsPerMinute } from '../../base/time/duration.ts';
import type { RecurrenceRule } from '../recurrence/recurrence_rule.ts';
import type { SpecialDateData } from '../recurrence/special_date_data.ts';
import { toTimeZone, zonedWallTimeToUtc } from '../time/zone_conversion.ts';
import type { DateField, DateRecognition } from './recognise_date_text.ts';
import { ruleFromRepeatPhrase } from './rule_from_repeat_phrase.ts';

/** The dates of an item as its form holds them, in wall readings. */
export interface FormDates {
  readonly start: DateTime | null;
  readonly end: DateTime | null;
  readonly allDay: boolean;
  readonly recurrence: RecurrenceRule | null;
  /** The lunar date of an item that has its day in the lunar calendar. */
  readonly specialData: SpecialDateData | null;
  /** The zone by whose clock the times are read. Empty: the device's. */
  readonly startTimezone?: string | null;
}

export const noDates: FormDates = {
  start: null,
  end: null,
  allDay: false,
  recurrence: null,
  specialData: null,
};

export const dateFields: readonly DateField[] = ['zone', 'day', 'time', 'length', 'repeat'];

/** The fields that somebody has set since. Giving an item a date, or taking it away, sets all of them. */
export function changedDateFields(before: FormDates, now: FormDates): readonly DateField[] {
  if (!before.start !== !now.start) return dateFields;
  const rules = [before, now].map(({ recurrence }) => JSON.stringify(recurrence));
  return dateFields.filter(
    field => !saysSame(field, before, now) || (field === 'repeat' && rules[0] !== rules[1]),
  );
}

/** Whether both have the same day, time or length, or repeat on the same days, whatever else their rules say. */
export function saysSame(field: DateField, a: FormDates, b: FormDates): boolean {
  if (field === 'zone') return (a.startTimezone || null) === (b.startTimezone || null);
  if (field === 'repeat') return daysOfRepeat(a) === daysOfRepeat(b);
  if (!a.start || !b.start) return a.start === b.start;
  if (field === 'day') return a.start.isSameDay(b.start);
  if (a.allDay !== b.allDay) return false;
  if (field === 'length') return lengthOf(a) === lengthOf(b);
  return a.start.hour === b.start.hour && a.start.minute === b.start.minute;
}

/** The length in days or minutes: some forms end a whole day at 23:59, others a minute later. */
function lengthOf({ start, end, allDay }: FormDates): number | null {
  if (!start || !end) return null;
  return allDay ? end.daysSince(start) : Math.floor(end.since(start) / microsPerMinute);
}

function daysOfRepeat({ recurrence, specialData }: FormDates): string {
  const days = recurrence?.copyWith({
    until: null,
    count: null,
    skipHolidays: false,
    skipAdjustedWorkdays: false,
  });
  return JSON.stringify([days, specialData]);
}

/** The dates that the words name, as a form would hold them. */
export function typedDates({ result }: DateRecognition, firstDay = result.start): FormDates {
  const { recurrence } = result;
  return { ...result, recurrence: recurrence && firstDay && ruleFromRepeatPhrase(recurrence, firstDay) };
}

/** The same moments by the clock of another zone. */
export function inZone(dates: FormDates, zone: string | null | undefined): FormDates {
  const { start, end, allDay, startTimezone: former } = dates;
  if (allDay || (former || null) === (zone || null)) return dates;
  const moved = (time: DateTime | null) =>
    time && toTimeZone(zonedWallTimeToUtc(time, former ?? null), zone || deviceTimeZone().name);
  return { ...dates, start: moved(start), end: moved(end), startTimezone: zone ?? null };
}

/**
 * The dates of a form whose title has changed. Each field is what the user has set by hand, else what the words say, else
 * what it was before. A time without a day was read for the day of the form, and brings it unless it `hasOtherDay` by now.
 */
export function fillDates(
  form: FormDates,
  byHand: ReadonlySet<DateField>,
  words: DateRecognition | null,
  before: FormDates,
  hasOtherDay = false,
): FormDates {
  const typed = words && typedDates(words);
  const sourceOf = (field: DateField) => {
    if (byHand.has(field)) return form;
    const isNamed = words && (names(words, field) || (field === 'day' && !hasOtherDay));
    return typed && (!before.start || isNamed) ? typed : before;
  };
  const [day, time, repeat] = [sourceOf('day'), sourceOf('time'), sourceOf('repeat')];
  if (!day.start || !time.start) return day;
  const { startTimezone = null } = sourceOf('zone');

  // A length in hours does not suit whole days.
  const length = sourceOf('length').allDay === time.allDay ? sourceOf('length') : time;
  const start = day.start.date.with({ hour: time.start.hour, minute: time.start.minute });
  const end = length.start && length.end && start.add(length.end.since(length.start));
  const { recurrence, specialData } = words && repeat === typed ? typedDates(words, start) : repeat;
  // Without a repeat, the day tells whether the lunar calendar counts.
  const ownData = recurrence ? specialData : day.specialData;
  return { start, end, allDay: time.allDay, recurrence, specialData: ownData, startTimezone };
}

/** Whether the words say something about this field. 每周三 names a day as well, 每天 takes the one that the form has. */
function names({ result: { recurrence }, spans }: DateRecognition, field: DateField): boolean {
  const hasDays = recurrence !== null && ('byWeekdays' in recurrence || 'byMonthDays' in recurrence);
  return (field === 'day' && hasDays) || spans.some(span => span.fields.includes(field));
}
