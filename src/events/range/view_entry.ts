import type { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import type { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import type { Color } from '../../ui_common/look/color.ts';
import type { CalendarCategory } from '../calendars/calendar_category.ts';
import { TodoItem } from '../model/todo_item.ts';
import { lastDayOfSpan, type ShownSpan } from './item_days.ts';
import type { AgendaItem } from './item_source.ts';

/** An item as lists, grids and widgets show it. */
export interface ViewEntry extends ShownSpan {
  readonly id: string;
  /** Such as 妈妈24岁生日. */
  readonly title: string;
  readonly description: string | null;
  readonly location: string | null;
  /** The calendar's, else the item's own. */
  readonly color: Color | null;
  readonly kind: 'event' | 'todo';
  readonly completed: boolean;
  readonly specialData: SpecialDateData | null;
  readonly recurrence: RecurrenceRule | null;
  readonly categoryId: string;
  /** What the item itself has: editors take these, or its title would grow with each edit. */
  readonly storedTitle: string;
  readonly storedColor: Color | null;
}

export function toViewEntry(
  item: AgendaItem,
  category: Pick<CalendarCategory, 'color'> | null,
  currentYear: number,
): ViewEntry {
  const start = item.deviceStart();
  if (!start) throw new RangeError(`An item without a start is on no day: ${item.id}`);
  const isTodo = item instanceof TodoItem;
  return {
    id: item.id,
    title: item.displayTitle(currentYear),
    description: item.description,
    location: item.location,
    allDay: item.allDay,
    start,
    end: item.deviceEnd(),
    color: category?.color ?? item.color,
    kind: isTodo ? 'todo' : 'event',
    completed: isTodo && item.isCompletedFor(),
    specialData: item.specialData,
    recurrence: item.recurrence,
    categoryId: item.categoryId,
    storedTitle: item.title,
    storedColor: item.color,
  };
}

/** By day; there first what goes on for days, then what lasts all day, then by time. */
export function compareViewEntries(a: ViewEntry, b: ViewEntry): number {
  return (
    a.start.epochDay - b.start.epochDay ||
    Number(lastsDays(b)) - Number(lastsDays(a)) ||
    Number(b.allDay) - Number(a.allDay) ||
    a.start.compareTo(b.start) ||
    Number(a.kind === 'todo') - Number(b.kind === 'todo') ||
    Number(a.id > b.id) - Number(a.id < b.id)
  );
}

function lastsDays(entry: ViewEntry): boolean {
  return !lastDayOfSpan(entry).isSameDay(entry.start);
}
