import { mergeStringLists } from '../../base/text/merge_string_lists.ts';
import { DateTime } from '../../base/time/date_time.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import type { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import type { CalendarItem } from '../model/calendar_item.ts';
import { EventReminder } from '../model/event_reminder.ts';
import { SyncRecord } from '../model/sync_record.ts';
import { editedFields } from '../operations/edited_fields.ts';
import { carryExceptionDates } from '../series/carried_days.ts';
import { moveBetween } from '../series/reschedule_series.ts';
import type { SeriesItem } from '../series/series_item.ts';

/** The versions of an item that was changed here (`mine`) and elsewhere since both were like `previous`. */
export interface ItemVersions<Item> {
  readonly mine: Item;
  readonly theirs: Item;
  readonly previous: Item;
  readonly isTurned?: boolean | undefined;
}

/**
 * What was changed here stays, the rest is taken over. When an item takes place is one thing; the end of its series, the
 * days that this leaves out, cover and milestones are others. Of excluded days and reminders, what both have done holds.
 */
export function mergeItem<Item extends SeriesItem<Item>>(
  expander: RecurrenceExpander,
  versions: ItemVersions<Item>,
): Item {
  const { mine, theirs, previous } = versions;
  const changes = editedFields(withoutParts(previous), withoutParts(mine));
  const isMovedHere = changes.start !== undefined;
  const merged = theirs.copyWith(changes);
  const { recurrence, specialData } = isMovedHere ? mine : theirs;
  const moved = merged.copyWith({
    recurrence: recurrence?.copyWith(
      isMovedHere ? endOf(mine, theirs, previous) : endOf(theirs, mine, previous),
    ),
    specialData: specialData?.copyWith({
      coverPresetKey: specialPart(versions, 'coverPresetKey'),
      anniversary: specialPart(versions, 'anniversary'),
    }),
  });
  return moved.copyWith({
    exDates: moved.recurrence && mergeExDates(expander, versions, moved),
    reminders: mergeReminders(versions, moved),
  });
}

function withoutParts<Item extends SeriesItem<Item>>(item: Item): Item {
  return item.copyWith({
    recurrence: item.recurrence?.copyWith({ until: null, count: null }),
    specialData: item.specialData?.copyWith({ coverPresetKey: null, anniversary: null }),
    exDates: null,
    reminders: null,
  });
}

function specialPart<Name extends 'coverPresetKey' | 'anniversary'>(
  { mine, theirs, previous }: ItemVersions<CalendarItem>,
  name: Name,
): SpecialDateData[Name] | null {
  const [own, other, former] = [mine, theirs, previous].map(({ specialData }) => specialData?.[name] ?? null);
  return (JSON.stringify(own) === JSON.stringify(former) ? other : own) ?? null;
}

/** The end that both sides want for the series as `schedule` has it: when both have ended it, the first. */
function endOf(
  schedule: CalendarItem,
  other: CalendarItem,
  previous: CalendarItem,
): Partial<Pick<RecurrenceRule, 'until' | 'count'>> {
  const [own, rule] = [schedule.recurrence, other.recurrence];
  // The end of another rhythm says nothing of this one.
  if (!own || !rule || !hasOtherEnd(previous, other) || !moveBetween(previous, other).isTogether) return {};
  const { days, isTogether } = moveBetween(other, schedule);
  const until = rule.until?.addDays(isTogether ? days : 0) ?? null;
  if (!hasOtherEnd(previous, schedule)) return { until, count: rule.count };
  const isFirst = until && !own.until?.isBefore(until);
  const counts = [own.count, rule.count].filter(count => count !== null);
  return { until: isFirst ? until : own.until, count: counts.length > 0 ? Math.min(...counts) : null };
}

function hasOtherEnd(before: CalendarItem, after: CalendarItem): boolean {
  const { days, isTogether } = moveBetween(before, after);
  const [old, rule] = [before.recurrence, after.recurrence];
  const until = old?.until?.addDays(isTogether ? days : 0);
  return until?.epochDay !== rule?.until?.epochDay || old?.count !== rule?.count;
}

/**
 * The excluded days of both sides as days of the merged series. One side may have moved it, and with it the days that
 * the other left out.
 */
function mergeExDates(
  expander: RecurrenceExpander,
  { mine, theirs, previous }: ItemVersions<CalendarItem>,
  merged: CalendarItem,
): readonly DateTime[] | null {
  const dates = [theirs, mine, previous].map(item => {
    const move = moveBetween(item, merged);
    const isSame = move.days === 0 && move.isTogether;
    return isSame || !item.start
      ? (item.exDates ?? [])
      : [...carryExceptionDates(expander, item, item.start, merged, move).values()];
  });
  const [other = [], own = [], former = []] = dates.map(days => days.map(date => date.formatDateKey()));
  const days = mergeStringLists(former, own, other);
  if (days.length === 0) return null;
  // Where one side has the same days, they stay as it has written them: that is no change.
  const side = [other, own].findIndex(list => list.join() === days.join());
  return dates[side] ?? days.flatMap(day => DateTime.parse(day) ?? []);
}

function mergeReminders(
  { mine, theirs, previous }: ItemVersions<CalendarItem>,
  { allDay }: CalendarItem,
): readonly EventReminder[] | null {
  const [own = [], other = [], former = []] = [mine, theirs, previous].map(({ reminders }) =>
    (reminders ?? []).map(reminder => JSON.stringify(reminder.toJson())),
  );
  const isNew = (text: string) => !former.includes(text);
  const [ownNew, otherNew] = [own.filter(isNew), other.filter(isNew)];
  const areBothNew = ownNew.length > 0 && otherNew.length > 0;
  // Reminders of a whole day mean nothing for a time of day.
  if (areBothNew && mine.allDay !== theirs.allDay) return (mine.allDay === allDay ? mine : theirs).reminders;
  // Of a reminder that both have replaced, one holds.
  const replaced = former.filter(text => !own.includes(text) && !other.includes(text)).length;
  const common = ownNew.filter(text => otherNew.includes(text)).length;
  const spare = Math.max(Math.min(replaced, ownNew.length) - common, 0);
  const dropped = otherNew.filter(text => !ownNew.includes(text)).slice(0, spare);
  const texts = mergeStringLists(
    former,
    own,
    other.filter(text => !dropped.includes(text)),
  );
  return texts.length > 0 ? texts.map(text => EventReminder.fromJson(JSON.parse(text))) : null;
}

/** Fields in which stores note something beside the item. */
const marks: ReadonlySet<string> = new Set([...Object.keys(new SyncRecord({})), 'needsCloudSync']);

export function changedNames<Item extends CalendarItem>(before: Item, after: Item): readonly string[] {
  return Object.keys(editedFields(before, after)).filter(name => !marks.has(name));
}

/** Fields that also follow from what was done to other items, or to single days. */
const byProducts = [
  ...['exDates', 'icsUid', 'recurrenceId', 'recurrenceIdDate', 'fileMark', 'sortOrder', 'handPlace'],
  ...['pendingCloudRelations', 'unknownCloudFields'],
];

/**
 * Whether somebody has worked on the item itself, so that it comes back when it was deleted elsewhere. Whoever takes days
 * from a series, or gives them away, has not changed those that are left.
 */
export function isEditedItem<Item extends SeriesItem<Item>>(mine: Item, previous: Item): boolean {
  const [rule, former] = [mine.recurrence, previous.recurrence];
  const isShortened = Boolean(rule?.until && former && !(former.until && rule.until.isAfter(former.until)));
  const { until = null, count = null } = former ?? {};
  const whole = isShortened ? mine.copyWith({ recurrence: rule?.copyWith({ until, count }) }) : mine;
  return changedNames(previous, whole).some(name => !byProducts.includes(name));
}
