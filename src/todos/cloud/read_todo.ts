import { TodoPriority } from '../../app_state/enumerations.ts';
import { decodeJsonObject, isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { looseInteger } from '../../base/text/loose_numbers.ts';
import {
  decodeText,
  isSet,
  parseInteger,
  readDate,
  readInteger,
  readList,
  readText,
  textForm,
} from '../../base/text/stored_values.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import type { PulledRow } from '../../cloud/cloud_kind.ts';
import { dateOfCloud, readCloudSpecialData, readCompactDate } from '../../events/cloud/cloud_dates.ts';
import { parseRemindList } from '../../events/cloud/reminder_codes.ts';
import { mergeCloudRecurrence, readRepeatFields } from '../../events/cloud/repeat_fields.ts';
import { EventReminder } from '../../events/model/event_reminder.ts';
import { mergeCloudReminders } from '../../events/model/merge_reminders.ts';
import { readPendingRelations } from '../../events/model/pending_relations.ts';
import { TodoChecklistItem } from '../../events/model/todo_checklist_item.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { readTrackingLink } from '../../events/model/tracking_link.ts';
import type { CloudRelations } from './cloud_relations.ts';

/**
 * Reads a todo from the cloud. What `ext_data` says holds; a row with the flat fields alone still gives a todo. Fails
 * for values that are damaged in a way that would lose something of the user's.
 */
export function todoFromCloudMap(
  { id, clientId, data: row }: PulledRow,
  present: TodoItem | null,
  relations: CloudRelations,
): TodoItem {
  // The message names the row by its remote id and leaves out the data, which is the user's own
  // text.
  if (!isJsonObject(row)) throw new Error(`待办 remoteId=${id} 的数据为空或格式无效`);
  // `extra` stays apart from `exact` so that a row without `ext_data` can be told from one whose
  // `ext_data` lacks a key. With `ext_data` present, a missing `star` means not starred, whatever
  // `is_topmost` says.
  const extra = decodeJsonObject(row.ext_data);
  const exact = extra ?? {};
  const schedule = readSchedule(row, exact);
  const { start, specialData } = schedule;
  // Without a start there is no recurrence, whatever the row says. A `repeat_type` of 0 or less
  // gives no flat rule, but the merge still sees the whole row.
  const repeats = start && looseInteger(row.repeat_type) > 0;
  const flatRule = repeats ? readRepeatFields(row, start, specialData) : null;
  const recurrence = start && mergeCloudRecurrence(flatRule, row);
  // This must be compared with null further down, since 0 is a valid index and means 'none'. The
  // flat field counts the other way round, so the two numbers can't be exchanged.
  const priority = extra ? readInteger(exact.priority) : null;
  return new TodoItem({
    id: present?.id ?? clientId,
    remoteId: id,
    // Only this device knows the colour.
    color: present?.color,
    title: textForm(row.content) ?? '',
    description: textForm(row.desc) || null,
    location: readText(exact.location),
    ...schedule,
    recurrence,
    exDates: row.exclude_date ? String(row.exclude_date).split(',').flatMap(readCompactDate) : null,
    repeatOffsetDate: recurrence && readCompletedDays(row.complete_list),
    reminders: mergeCloudReminders(present?.reminders ?? null, readReminders(row, exact), row),
    ...relations.find(readNames(row, exact)),
    priority: priority === null ? readPriority(row.priority) : TodoPriority.at(priority),
    isCompleted: isSet(row.complete),
    completedAt: readSeconds(row.complete_time),
    createdAt: readDate(readText(exact.createdAt)) ?? readSeconds(row.create_time),
    updatedAt: readDate(readText(exact.updatedAt)) ?? present?.updatedAt ?? null,
    star: isSet(extra ? exact.star : row.is_topmost),
    sortOrder: readInteger(exact.order) ?? 0,
    handPlace: decodeJsonObject(exact.handPlace),
    trackingLink: readTrackingLink(row.todo_tracking),
    checklist: readChecklist(row.checklist),
  });
}

type Schedule = Pick<
  TodoItem,
  | 'start'
  | 'startTimezone'
  | 'startTimezoneDefinition'
  | 'end'
  | 'endTimezone'
  | 'endTimezoneDefinition'
  | 'allDay'
  | 'specialData'
>;

function readSchedule(row: JsonObject, exact: JsonObject): Schedule {
  const exactData = readCloudSpecialData(exact.specialData);
  // The flat dates count if `is_remind` is set. Without it their numbers are ignored, though a
  // start in `ext_data` still holds.
  const flat = isSet(row.is_remind)
    ? readFlatDates(row, exactData)
    : { start: null, end: null, specialData: null };
  // Start, end and special data fall back separately, so an exact start can stand beside a flat
  // end.
  const start = readDate(exact.start) ?? flat.start;
  return {
    start,
    startTimezone: textForm(exact.startTimezone),
    startTimezoneDefinition: textForm(exact.startTimezoneDefinition) || null,
    end: readDate(exact.end) ?? flat.end,
    endTimezone: textForm(exact.endTimezone),
    endTimezoneDefinition: textForm(exact.endTimezoneDefinition) || null,
    allDay: isSet(row.is_remind) && isSet(row.whole_day),
    specialData: exactData ?? flat.specialData,
  };
}

/**
 * Reads the dates in the flat fields. Those of a lunar todo are lunar ones, unless they name another day than its exact
 * data.
 */
function readFlatDates(
  row: JsonObject,
  exact: SpecialDateData | null,
): Pick<TodoItem, 'start' | 'end' | 'specialData'> {
  // The fallback is for a key that is absent. A key that is there goes through `looseInteger`,
  // even if its value is of no use.
  const numbers = (names: readonly string[], others: readonly number[]) =>
    names.map((name, place) => (name in row ? looseInteger(row[name]) : (others[place] ?? 0)));
  const first = numbers(['year', 'month', 'day', 'hour', 'min'], []);
  // The end borrows its missing parts from the start: with a start on 2025-06-16 at 7:30 and just
  // `end_day` 18, it is 2025-06-18 at 7:30.
  const last = numbers(['end_year', 'end_month', 'end_day', 'end_hour', 'end_min'], first);
  const [isLeapMonth, endLeapMonth] = [isSet(row.is_leap_month), isSet(row.end_leap_month)];
  const [originYear, lunarMonth, lunarDay] = first;
  // A row can be marked lunar and yet hold a solar date. If the exact data says lunar 5/21 and the
  // flat fields say 6/16, they differ, so 6/16 is read as 16 June. Without an exact lunar month
  // there is nothing to compare, and `is_lunar` decides.
  const isOtherDay =
    exact?.isLunar && exact.lunarMonth && (exact.lunarMonth !== lunarMonth || exact.lunarDay !== lunarDay);
  const isLunar = isSet(row.is_lunar) && !isOtherDay;
  const start = readFlatDate(first, isLunar, isLeapMonth);
  return {
    start,
    end: start && (readFlatDate(last, isLunar, endLeapMonth) ?? start),
    specialData:
      start && isLunar
        ? new SpecialDateData({
            isLunar,
            isLeapMonth,
            endLeapMonth,
            repeatEndLeapMonth: isSet(row.repeat_end_leap_month),
            originYear,
            lunarMonth,
            lunarDay,
          })
        : null,
  };
}

function readFlatDate(numbers: readonly number[], isLunar: boolean, isLeapMonth: boolean): DateTime | null {
  const [year = 0, month = 0, day = 0, hour = 0, minute = 0] = numbers;
  // A zero in year, month or day means that there is no date. For an end this leads back to the
  // start.
  if (year < 1 || month < 1 || day < 1) return null;
  return dateOfCloud({ year, month, day }, isLunar, isLeapMonth).with({ hour, minute });
}

function readNames(row: JsonObject, { listId, listName, listRemoteId, tagIds, tagNames }: JsonObject) {
  const hasTags = Array.isArray(tagIds) || Array.isArray(tagNames);
  const tag = textForm(row.tag) ?? '';
  const [id, name, remoteId] = [listId, listName, listRemoteId].map(value => textForm(value)?.trim());
  return readPendingRelations({
    ...{ listId: id, listName: name, listRemoteId: remoteId },
    ...(hasTags ? { tagIds, tagNames } : tag !== '' && { tagNames: [tag] }),
  });
}

function readReminders(row: JsonObject, exact: JsonObject): readonly EventReminder[] | null {
  // An empty list is truthy, so it also ends the search here. `fromJson` throws for a damaged
  // reminder, and that is left to fail the whole row.
  const whole = readList(exact.reminders);
  if (whole) return whole.map(EventReminder.fromJson);
  const codes = isSet(row.is_remind) ? textForm(row.remind_list) || String(row.remind_type) : '';
  const reminders = parseRemindList(codes);
  return reminders.length > 0 ? reminders : null;
}

/** Reads a priority, which the cloud counts from high to none. */
function readPriority(value: unknown): TodoPriority {
  // The cloud's 3 becomes index 0, 'none', and a missing value counts as 0 and becomes 'high'. A
  // number outside the range, such as -1, gives 4 and ends as 'none'.
  return TodoPriority.read(3 - looseInteger(value)) ?? 'none';
}

/** Reads up to which day a series is done: the last one that is named. */
function readCompletedDays(value: unknown): DateTime | null {
  const days = readEntries('complete_list', value).flatMap(({ date }) => readCompactDate(date));
  // The latest date counts, not the last entry: 20250618 before 20250617 gives 18 June. `Math.max`
  // of nothing is -Infinity, which is why the length is checked before `last` is used. The mark
  // lies at the end of its day so that an occurrence at a late hour is covered too.
  const last = Math.max(...days.map(({ epochDay }) => epochDay));
  return days.length > 0 ? DateTime.ofEpochDay(last).with({ hour: 23, minute: 59, second: 59 }) : null;
}

function readChecklist(value: unknown): readonly TodoChecklistItem[] {
  const entries = readEntries('checklist', value).map(
    ({ content, completed, complete_time, create_time }) =>
      new TodoChecklistItem({
        content: textForm(content) ?? '',
        isCompleted: isSet(completed),
        completedAt: readSeconds(complete_time),
        createdAt: readSeconds(create_time),
      }),
  );
  // An entry without text, such as one that just says `completed`, is dropped.
  return entries.filter(({ content }) => content !== '');
}

/** Reads a list. A damaged one counts as empty: it must not cost the todo. */
function readEntries(name: string, value: unknown): readonly JsonObject[] {
  try {
    return readList(decodeText(value))?.filter(isJsonObject) ?? [];
  } catch (error) {
    // Just the kind of error is logged, because the message of a JSON error can quote the user's
    // text.
    console.error(`⚠️ 解析 ${name} 失败: ${error instanceof Error ? error.name : ''}`);
    return [];
  }
}

function readSeconds(value: unknown): DateTime | null {
  // Zero stands for no time, as `secondsOf` writes it for null. Negative and unreadable values are
  // treated alike.
  const seconds = parseInteger(value) ?? 0;
  return seconds > 0 ? DateTime.fromInstant(seconds * 1000).toDeviceTime() : null;
}
