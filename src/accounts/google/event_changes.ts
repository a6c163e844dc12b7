import type { JsonObject } from '../../base/text/json_object.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { editedRule } from '../../exchange/ics/edit/edit_repeat.ts';
import { isAmong } from '../../exchange/ics/edit/edit_times.ts';
import { isSame, type View, withUserChanges } from '../../exchange/ics/edit/field_changes.ts';
import { googleRecurrenceRoundTrips, recurrenceLines } from './event_from_google.ts';
import { exclusionLines, googleTimes, withZone } from './event_to_google.ts';
import { GoogleStateError } from './google_errors.ts';
import { googleReminders } from './google_reminders.ts';

interface GoogleEdit {
  /** What Google has now. */
  readonly item: JsonObject;
  /** The same as an event of the app; null for one that is cancelled. */
  readonly theirs: CalendarEvent | null;
  /** The event as it was known here when it was as Google has it. Null: never. */
  readonly previous: CalendarEvent | null;
  readonly wanted: CalendarEvent;
  /** The days of the series that are events of their own. */
  readonly changedDays: readonly DateTime[];
}

const textFields: readonly (readonly [name: string, View])[] = [
  ['summary', ({ title }) => title],
  ['description', ({ description }) => description ?? ''],
  ['location', ({ location }) => location ?? ''],
];
const timesOf = (event: CalendarEvent) => googleTimes(withZone(event));
/** When an event takes place. One without a zone and one in that of the device are the same. */
const momentsOf: View = event => {
  const { start, end } = timesOf(event);
  return [start, end].map(({ date, dateTime }) => date ?? dateTime);
};
const ruleOf: View = ({ recurrence }) => recurrence?.toJson();
const remindersOf = ({ reminders }: CalendarEvent) =>
  reminders ? googleReminders(reminders) : { useDefault: true };

/**
 * What Google is to have: what it has, with what the user has changed. No reminders and the usual ones are two things
 * there.
 */
function wantedAtGoogle({ theirs, previous, wanted }: GoogleEdit): CalendarEvent {
  if (!theirs || !previous) return wanted;
  const { reminders } = isSame(previous, wanted, remindersOf) ? theirs : wanted;
  return withUserChanges(theirs, previous, wanted).copyWith({ reminders });
}

/** The fields in which an event here differs from what Google has. Null: none. */
export function changesForGoogle(given: GoogleEdit): JsonObject | null {
  const { item, theirs } = given;
  const wanted = wantedAtGoogle(given);
  const edit = { ...given, wanted };
  const isChanged = (view: View) => !isSame(theirs, wanted, view);
  const reminders = !wanted.hasLocalReminderOverride && isChanged(remindersOf) && remindersOf(wanted);
  const recurrence = wanted.recurrenceId === '' && editedRecurrence(edit);
  const changes = {
    ...Object.fromEntries(
      textFields.filter(([, view]) => isChanged(view)).map(([name, view]) => [name, view(wanted)]),
    ),
    ...(isChanged(momentsOf) && timesOf(wanted)),
    ...(reminders && { reminders }),
    // An event without such lines does not repeat.
    ...(recurrence && { recurrence: recurrence.length > 0 ? recurrence : undefined }),
    ...(item.status === 'cancelled' && { status: 'confirmed' }),
  };
  return Object.keys(changes).length > 0 ? changes : null;
}

/** The lines that say how a series repeats. Null when they stay as they are. */
function editedRecurrence({ item, theirs, wanted, changedDays }: GoogleEdit): readonly string[] | null {
  const zoned = withZone(wanted);
  const lines = recurrenceLines(item.recurrence);
  const known = theirs?.exDates ?? [];
  const left = wanted.exDates ?? [];
  // Days that were changed alone need no exclusion: Google would cancel them.
  const excluded = left.filter(day => !isAmong([day], changedDays));
  const isMoved = wanted.recurrence !== null && !isSame(theirs, wanted, momentsOf);
  if (!isMoved && isSame(theirs, wanted, ruleOf) && isAmong(known, left)) {
    const added = excluded.filter(day => !isAmong([day], known));
    return added.length > 0 ? [...lines, ...exclusionLines(zoned, added)] : null;
  }
  if (!googleRecurrenceRoundTrips(item)) {
    // An event that was deleted there comes back with its own rhythm.
    if (!theirs) return null;
    throw new GoogleStateError('此 Google 日程包含暂不支持的重复规则，请在 Google 日历中修改重复设置');
  }
  const rule = lines.find(line => /^RRULE:/i.test(line));
  const edited = editedRule(rule, theirs, zoned);
  return edited.length > 0 ? [...edited, ...exclusionLines(zoned, excluded)] : [];
}
