import type { JsonObject } from '../../base/text/json_object.ts';
import {
  isSet,
  parseInteger,
  readDate,
  readExactDate,
  readStoredList,
  readStoredObject,
  readText,
  textForm,
} from '../../base/text/stored_values.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import type { ItemFields } from './calendar_item.ts';
import { EventReminder } from './event_reminder.ts';
import { readSyncFields } from './sync_record.ts';

/**
 * Reads what events and todos have in common, from a row or any other map that was written from one. What is damaged in
 * a way that would lose a date, a repeat, reminders or a text fails; such a record is better left in place unread.
 */
export function readItemFields(json: JsonObject): ItemFields {
  const start = readExactDate(json.start);
  const rule = readRule(json.recurrence);
  const specialData = readStoredObject(json.specialData);
  const own = {
    id: readText(json.id) ?? '',
    categoryId: readText(json.categoryId) ?? '',
    title: readText(json.title) ?? '',
    description: readText(json.description),
    location: readText(json.location),
    start,
    startTimezone: textForm(json.startTimezone),
    startTimezoneDefinition: textForm(json.startTimezoneDefinition),
    end: readExactDate(json.end),
    endTimezone: textForm(json.endTimezone),
    endTimezoneDefinition: textForm(json.endTimezoneDefinition),
    allDay: isSet(json.allDay),
    // Earlier versions left a todo its repeat when its date was taken away. Nobody could tick or change it any more.
    recurrence: start && rule,
    exDates: readStoredList(json.exDates)?.flatMap(date => readDate(date) ?? []) ?? null,
    reminders: readReminders(json),
    color: parseInteger(json.color),
    specialData: specialData && SpecialDateData.fromJson(specialData),
    star: isSet(json.star),
    unknownCloudFields: readStoredObject(json.unknownCloudFields),
  };
  // Each start of the app reads all items: a spread would take three times as long.
  return Object.assign(own, readSyncFields(json));
}

const readRule = sharedByText(value => {
  const recurrence = readStoredObject(value);
  return recurrence && RecurrenceRule.fromJson(recurrence);
});

const readReminderList = sharedByText(
  value => readStoredList(value)?.map(json => EventReminder.fromJson(json)) ?? null,
);

const mostShared = 1000;

/** Reads each text only once: thousands of items repeat and ring in a few ways. */
function sharedByText<Value>(read: (value: unknown) => Value): (value: unknown) => Value {
  const known = new Map<string, Value>();
  return value => {
    if (typeof value !== 'string') return read(value);
    const shared = known.get(value);
    if (shared !== undefined) return shared;
    const first = read(value);
    if (known.size === mostShared) known.clear();
    known.set(value, first);
    return first;
  };
}

function readReminders({ reminders, reminder }: JsonObject): readonly EventReminder[] | null {
  if (reminders !== undefined && reminders !== null) return readReminderList(reminders);
  return reminder === undefined || reminder === null ? null : [EventReminder.fromJson(reminder)];
}
