import type { StoredChange } from '../../app_state/effects.ts';
import type { SyncEntityType } from '../../app_state/enumerations.ts';
import { shortened } from '../../base/text/shortened.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { occurrenceEnd } from '../../calendar_core/recurrence/occurrence_times.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { CalendarItem } from '../../events/model/calendar_item.ts';
import { editorDateLabel } from '../../events/texts/item_time_text.ts';

const longestTitle = 40;

/**
 * The words for some changes. Null where they tell nothing: a note is saved with each word, and lists note when they
 * were used.
 */
export function wordsForChanges(
  kind: SyncEntityType,
  changes: readonly StoredChange[],
  currentYear: number,
  /** The first start of an item, which differs for a series that leaves out the day on which it was set. */
  firstStartOf = (item: CalendarItem) => item.start,
): string | null {
  const lasting = changes.filter(({ before, after }) => !isDraft(after ?? before));
  const deleted = lasting.filter(({ after }) => !after);
  const created = lasting.filter(({ before, after }) => after && (!before || isDraft(before)));
  if (kind === 'note' && deleted.length === 0) return null;
  // When a day of a series becomes an item of its own, the series is changed, too. Only the new item is worth telling.
  const saved = created.length > 0 ? created : lasting.filter(change => isWorthTelling(kind, change));
  const told = saved.length > 0 ? saved : deleted;
  const [change] = told;
  if (!change) return null;
  const verb = told === deleted ? '已删除' : '已保存';
  if (told.length > 1) return `${verb} ${told.length} 项`;
  return [verb, describe(change.after ?? change.before, currentYear, firstStartOf)]
    .filter(Boolean)
    .join('，');
}

function isDraft(record: object | null): boolean {
  return record instanceof CalendarEvent && record.isDraft;
}

function isWorthTelling(kind: SyncEntityType, { before, after }: StoredChange): boolean {
  if (!after) return false;
  return ['event', 'todo', 'record', 'course', 'arrange'].includes(kind) || nameOf(before) !== nameOf(after);
}

function describe(
  record: object | null,
  currentYear: number,
  firstStartOf: (item: CalendarItem) => DateTime | null,
): string {
  if (!(record instanceof CalendarItem)) return shortened(nameOf(record), longestTitle);
  const title = shortened(record.displayTitle(currentYear), longestTitle);
  const first = firstStartOf(record);
  const start = record.deviceStart(first);
  if (!first || !start) return title;
  const span = { start, end: record.deviceEnd(occurrenceEnd(record, first)), allDay: record.allDay };
  return `${editorDateLabel(span, { currentYear })} ${title}`;
}

function nameOf(record: object | null): string {
  const name: unknown = record && (Reflect.get(record, 'name') ?? Reflect.get(record, 'title'));
  return typeof name === 'string' ? name : '';
}
