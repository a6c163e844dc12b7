import type { JsonObject } from '../../base/text/json_object.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { editedRule } from '../../exchange/ics/edit/edit_repeat.ts';
import { isAmong } from '../../exchange/ics/edit/edit_times.ts';
import { isNews, type View } from '../../exchange/ics/edit/field_changes.ts';
import { googleRecurrenceRoundTrips, recurrenceLines } from './event_from_google.ts';
import { exclusionLines, googleTimes, withZone } from './event_to_google.ts';
import { GoogleStateError } from './google_errors.ts';
import { googleReminders } from './google_reminders.ts';

export interface GoogleEdit {
  /** As Google had it before the user's changes. Null: then what it has now counts. */
  readonly previous: CalendarEvent | null;
  readonly record: CalendarEvent;
  /** What Google has now. */
  readonly item: JsonObject;
  /** The same as an event of the app; null for one that is cancelled. */
  readonly current: CalendarEvent | null;
  /** The days of the series that are events of their own. */
  readonly changedDays: readonly DateTime[];
}

const textFields: readonly (readonly [name: string, View])[] = [
  ['summary', ({ title }) => title],
  ['description', ({ description }) => description ?? ''],
  ['location', ({ location }) => location ?? ''],
];
const timesOf = (event: CalendarEvent) => googleTimes(withZone(event));
/** An event without a zone and one in that of the device are the same. */
const momentsOf: View = event => {
  const { start, end } = timesOf(event);
  return [start, end].map(({ date, dateTime }) => date ?? dateTime);
};
const ruleOf: View = ({ recurrence }) => recurrence?.toJson();
const remindersOf = ({ reminders }: CalendarEvent) =>
  reminders ? googleReminders(reminders) : { useDefault: true };

/** What the user has changed and Google does not have yet. Null: nothing. */
export function changesForGoogle(edit: GoogleEdit): JsonObject | null {
  const { record, item, current } = edit;
  const isChanged = (view: View) => isNews(edit, current, view);
  const reminders = !record.hasLocalReminderOverride && isChanged(remindersOf) && remindersOf(record);
  const recurrence = record.recurrenceId === '' && editedRecurrence(edit);
  const changes = {
    ...Object.fromEntries(
      textFields.filter(([, view]) => isChanged(view)).map(([name, view]) => [name, view(record)]),
    ),
    ...(isChanged(momentsOf) && timesOf(record)),
    ...(reminders && { reminders }),
    // Without a line it does not repeat.
    ...(recurrence && { recurrence: recurrence.length > 0 ? recurrence : undefined }),
    ...(item.status === 'cancelled' && { status: 'confirmed' }),
  };
  return Object.keys(changes).length > 0 ? changes : null;
}

/** Null when the lines stay as they are. */
function editedRecurrence(edit: GoogleEdit): readonly string[] | null {
  const { previous, item, current, changedDays } = edit;
  const record = withZone(edit.record);
  const before = previous ?? current;
  const lines = recurrenceLines(item.recurrence);
  const known = before?.exDates ?? [];
  const wanted = record.exDates ?? [];
  // Those that were changed alone need no exclusion: Google would cancel them.
  const excluded = wanted.filter(day => !isAmong([day], changedDays));

  const isMoved = record.recurrence !== null && isNews(edit, current, momentsOf);
  const isSameRhythm = !isMoved && !isNews(edit, current, ruleOf) && isAmong(known, wanted);
  if (isSameRhythm) {
    const there = [...known, ...(current?.exDates ?? [])];
    const added = excluded.filter(day => !isAmong([day], there));
    return added.length > 0 ? [...lines, ...exclusionLines(record, added)] : null;
  }
  if (!googleRecurrenceRoundTrips(item)) {
    // What was deleted there comes back with its own rhythm.
    if (!current) return null;
    throw new GoogleStateError('此 Google 日程包含暂不支持的重复规则，请在 Google 日历中修改重复设置');
  }
  const rule = lines.find(line => /^RRULE:/i.test(line));
  const edited = editedRule(rule, before, record);
  return edited.length > 0 ? [...edited, ...exclusionLines(record, excluded)] : [];
}
