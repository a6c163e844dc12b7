/*
 * Turns a pulled row into a `CalendarEvent`; an event already present lends its id, its reminder
 * override and any missing timestamps. Two sources run side by side through the helpers: the flat
 * fields of the row and `exact`, the object decoded from `ext_data`. The schedule is read before
 * the category, which depends on its special data. Within the schedule the start is settled first,
 * since special data and repeat rule are worked out from it. The functions keep no state of their
 * own, and the current year comes from the clock passed in.
 */
import { Month } from '../../app_state/enumerations.ts';
import { decodeJsonObject, isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { looseInteger } from '../../base/text/loose_numbers.ts';
import { isSet, parseInteger, readDate, readList, textForm } from '../../base/text/stored_values.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import type { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import type { PulledRow } from '../../cloud/cloud_kind.ts';
import { defaultCategoryId, ownerOfBuiltIn, specialAccountId } from '../calendars/built_in_calendars.ts';
import { CalendarEvent } from '../model/calendar_event.ts';
import { EventReminder } from '../model/event_reminder.ts';
import { mergeCloudReminders } from '../model/merge_reminders.ts';
import { isCelebratedOnce } from '../special_days/anniversary_milestones.ts';
import { calendarOfCloudId, isDeletedCloudCalendar } from './calendars/calendar_cloud_ids.ts';
import { effectiveSpecialData, readCloudSpecialData, readCompactDate } from './cloud_dates.ts';
import { type EventFormNeeds, noCloudColor } from './event_form.ts';
import { readFlatDates } from './flat_dates.ts';
import { parseRemindList } from './reminder_codes.ts';
import { mergeCloudRecurrence, readRepeatFields } from './repeat_fields.ts';

type ReaderNeeds = Pick<EventFormNeeds, 'calendars' | 'clock'>;
type Schedule = Pick<CalendarEvent, 'start' | 'end' | 'specialData' | 'recurrence'>;

/** Stand for the calendar of an event when the user has deleted that here, or it is not here yet. */
export const deletedCalendarId = 'deleted_calendar';
export const missingCalendarId = 'missing_calendar';

/** Reads an event of the cloud. What `ext_data` says holds; a row with the flat fields alone still gives an event. */
export function eventFromCloudJson(
  { id, clientId, data: row }: PulledRow,
  present: CalendarEvent | null,
  { calendars, clock }: ReaderNeeds,
): CalendarEvent {
  if (!isJsonObject(row)) throw new Error(`日程 remoteId=${id} 的数据为空或格式无效`);
  // Without a decoded object, each lookup on `exact` below finds nothing, so the flat field, the
  // present event or a default takes over. Only a row that is no object at all throws.
  const exact = decodeJsonObject(row.ext_data) ?? {};
  const schedule = readSchedule(row, exact, clock.today.year);
  const reminders = readReminders(row, exact);
  const event = new CalendarEvent({
    id: present?.id ?? clientId,
    remoteId: id,
    // Only this device knows whether its reminders replace those of an outside calendar.
    hasLocalReminderOverride: present?.hasLocalReminderOverride,
    categoryId: readCategory(row, exact, { calendars, specialData: schedule.specialData }),
    title: textForm(row.title) ?? '',
    description: textForm(row.desc) || null,
    location: textForm(row.location) || null,
    color: readColor(row.color),
    allDay: isSet(row.whole_day),
    ...schedule,
    startTimezone: textForm(exact.startTimezone),
    startTimezoneDefinition: textForm(exact.startTimezoneDefinition) || null,
    endTimezone: textForm(exact.endTimezone),
    endTimezoneDefinition: textForm(exact.endTimezoneDefinition) || null,
    exDates: readExcludedDays(row.exclude_date),
    reminders: mergeCloudReminders(present?.reminders ?? null, reminders, row),
    icsUid: textForm(row.rss_uid) || (textForm(exact.icsUid) ?? ''),
    etag: textForm(exact.etag) ?? '',
    fileMark: textForm(exact.fileMark) ?? '',
    recurrenceId: textForm(exact.recurrenceId) ?? '',
    recurrenceIdDate: readDate(exact.recurrenceIdDate),
    star: isSet('star' in exact ? exact.star : row.is_star),
    createdAt: readDate(exact.createdAt) ?? present?.createdAt,
    updatedAt: readDate(exact.updatedAt) ?? present?.updatedAt,
  });
  // Checked on the finished event, since this drops the reminders as well, even those that the
  // merge took from `present`.
  return isCelebratedOnce(event) ? event.copyWith({ recurrence: null, reminders: null }) : event;
}

function readSchedule(row: JsonObject, exact: JsonObject, currentYear: number): Schedule {
  const flat = readFlatDates(row, readSpecialType(row, exact), currentYear);
  // The flat dates are a fallback field by field: a row may give an exact start and still take its
  // end from the flat fields.
  const start = readDate(exact.start) ?? flat.start;
  const specialData = readSpecialData(exact, { ...flat, start }, currentYear);
  const repeats = start && looseInteger(row.repeat_type) > 0;
  const flatRule = repeats ? readRepeatFields(row, start, specialData) : null;
  // Not everybody who writes the flat fields alone says that such a day returns.
  const isImplied = start && !exact.start && /^(birthday|anniversary)$/.test(specialData?.type ?? '');
  // A flat rule goes before the implied one. A birthday with `repeat_type` 0 and no `exact.start`
  // still gets a yearly rule; with an `exact.start`, the missing repeat is taken at its word.
  const rule = flatRule ?? (isImplied ? returnsYearly(start) : null);
  return {
    start,
    end: readDate(exact.end) ?? flat.end,
    specialData,
    recurrence: start && mergeCloudRecurrence(rule, row),
  };
}

/**
 * `flat` comes in with the start already settled, so whole special data is evaluated against that
 * start and not the flat one. The anniversary is a separate entry of `ext_data` and is laid over
 * either source, but without special data it is dropped.
 */
function readSpecialData(
  exact: JsonObject,
  flat: Pick<CalendarEvent, 'start' | 'specialData'>,
  currentYear: number,
): SpecialDateData | null {
  const whole = readCloudSpecialData(exact.specialData);
  const data = whole ? effectiveSpecialData({ ...flat, specialData: whole }, currentYear) : flat.specialData;
  const anniversary = decodeJsonObject(exact.anniversary);
  return data && anniversary ? data.copyWith({ anniversary }) : data;
}

/**
 * `Month.at` counts from 0: a start with month 3 and day 5 gives `Month.at(2)` and `days: [5]`.
 */
function returnsYearly({ month, day }: DateTime): RecurrenceRule {
  return new RecurrenceRule({
    frequency: 'yearly',
    byMonths: [Month.at(month - 1)],
    monthlyType: { type: 'MonthlyDay', days: [day] },
  });
}

/**
 * The order decides. Special data other than 'none' names the category by its type, as in
 * `default_category_birthday`, whatever `rss_id` says. Then come a known calendar, a deleted one
 * and a built-in special one. What is left is missing when `rss_id` is above 0, otherwise the
 * default.
 */
function readCategory(
  row: JsonObject,
  exact: JsonObject,
  { calendars, specialData }: Pick<ReaderNeeds, 'calendars'> & Pick<CalendarEvent, 'specialData'>,
): string {
  if (specialData && specialData.type !== 'none') return `default_category_${specialData.type}`;
  const cloudId = looseInteger(row.rss_id);
  const category = calendarOfCloudId(calendars, cloudId);
  if (category) return category.id;
  if (isDeletedCloudCalendar(calendars, cloudId)) return deletedCalendarId;
  const special = textForm(exact.specialCalendar) ?? '';
  if (ownerOfBuiltIn(special) === specialAccountId) return special;
  return cloudId > 0 ? missingCalendarId : defaultCategoryId;
}

function readColor(value: unknown): number | null {
  // `>>> 0` turns a signed 32-bit number into the unsigned one with the same bits: -1 becomes
  // 4294967295.
  return value === noCloudColor ? null : (looseInteger(value) || noCloudColor) >>> 0;
}

function readExcludedDays(value: unknown): readonly DateTime[] | null {
  const days = (textForm(value) ?? '').split(',').flatMap(readCompactDate);
  return days.length > 0 ? days : null;
}

function readReminders(row: JsonObject, exact: JsonObject): readonly EventReminder[] | null {
  const whole = readList(exact.reminders);
  // An empty list is an answer too: it means no reminders, and the codes of the row are not
  // consulted.
  if (whole) return whole.length > 0 ? whole.map(EventReminder.fromJson) : null;
  // The same number means different times: code 9 is 900 minutes before the start, but for a
  // countdown 540 minutes after it.
  const countdownCodes = readSpecialType(row, exact) === 'countdown';
  const codes = textForm(row.remind_list) || String(row.remind_type);
  const reminders = parseRemindList(codes, { countdownCodes });
  return reminders.length > 0 ? reminders : null;
}

function readSpecialType({ event_type }: JsonObject, exact: JsonObject): SpecialDateData['type'] {
  const code = looseInteger(event_type);
  if (code === 2) return 'birthday';
  if (code !== 1) return 'none';
  // Code 1 covers two kinds, which only the type inside `exact.specialData` tells apart; without
  // it the row counts as an anniversary.
  return parseInteger(decodeJsonObject(exact.specialData)?.type) === 3 ? 'countdown' : 'anniversary';
}
