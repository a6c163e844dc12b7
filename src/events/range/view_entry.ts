import type { TodoPriority } from '../../app_state/enumerations.ts';
import { compareTexts } from '../../base/text/compare_texts.ts';
import { shortened } from '../../base/text/shortened.ts';
import type { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import type { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import type { Color } from '../../ui_common/look/color.ts';
import { TodoItem } from '../model/todo_item.ts';
import { type ClocksElsewhere, clocksElsewhere } from '../texts/clocks_elsewhere.ts';
import type { ItemCalendars } from './agenda_filter.ts';
import { holidayCategoryId } from './builtin_day_key.ts';
import type { ShownSpan } from './item_days.ts';
import type { AgendaItem } from './item_source.ts';
import type { Occurrence } from './occurrences.ts';

type IdentifiedItem = Pick<ViewEntry, 'id' | 'categoryId'>;

/** An item as lists, grids and widgets show it. */
export interface ViewEntry extends ShownSpan {
  readonly id: string;
  /** The title as it is shown, such as 妈妈24岁生日. */
  readonly title: string;
  readonly description: string | null;
  readonly location: string | null;
  readonly color: Color | null;
  readonly kind: 'event' | 'todo';
  readonly completed: boolean;
  readonly specialData: SpecialDateData | null;
  readonly recurrence: RecurrenceRule | null;
  readonly categoryId: string;
  /** Title and colour of the item itself: editors take these, or its title would grow with each edit. */
  readonly storedTitle: string;
  readonly storedColor: Color | null;
  /** Given where the clocks of the item's zones show other times than here. */
  readonly clocks?: ClocksElsewhere;
}

export interface EntryNeeds {
  readonly calendars: ItemCalendars;
  readonly currentYear: number;
}

/** Longer texts are cut: a series shows them on many days, and no view has room for more. */
const longestText = 1000;

export function toViewEntry(
  item: AgendaItem,
  { calendars, currentYear }: EntryNeeds,
  occurrence: Occurrence = item,
): ViewEntry {
  const start = item.deviceStart(occurrence.start);
  if (!start) throw new RangeError(`An item without a start is on no day: ${item.id}`);
  const end = item.deviceEnd(occurrence.end);
  const clocks = clocksElsewhere(item, { start, end, allDay: item.allDay }, occurrence);
  const isTodo = item instanceof TodoItem;
  const isDraft = !isTodo && item.isDraft;
  return {
    id: occurrence.id,
    title: isDraft
      ? draftTitle(item)
      : shortened(item.displayTitle(currentYear, occurrence.start), longestText),
    description: item.description && shortened(item.description, longestText),
    location: item.location && shortened(item.location, longestText),
    allDay: item.allDay,
    start,
    end,
    color: isDraft ? item.color : shownColor(item, calendars.findCalendarCategory(item.categoryId)),
    kind: isTodo ? 'todo' : 'event',
    completed: isTodo && item.isCompletedFor(occurrence.start),
    specialData: occurrence.specialData,
    recurrence: occurrence.recurrence,
    categoryId: item.categoryId,
    storedTitle: item.title,
    storedColor: item.color,
    ...(clocks && { clocks }),
  };
}

/** The colour of the item's calendar, else its own. Records keep those of their trackers, which tell them apart. */
export function shownColor(
  { categoryId, color }: Pick<AgendaItem, 'categoryId' | 'color'>,
  calendar: { readonly color: Color } | null,
): Color | null {
  return (categoryId === 'default_category_record' ? color : null) ?? calendar?.color ?? color;
}

/** Title of what is drawn on a calendar and has none yet. */
export function draftTitle({ allDay }: Pick<ShownSpan, 'allDay'>): string {
  return allDay ? '新建全天日程' : '新建日程';
}

/** Orders items that are equal otherwise. The festivals of a day come in their own order, and keep it. */
export function compareIds(a: IdentifiedItem, b: IdentifiedItem): number {
  const areFestivals = a.categoryId === holidayCategoryId && b.categoryId === holidayCategoryId;
  return areFestivals ? 0 : compareTexts(a.id, b.id);
}

const priorityColors: Readonly<Record<TodoPriority, Color>> = {
  none: 0xffbdbdbd,
  low: 0xff03a9f4,
  medium: 0xff2196f3,
  high: 0xfff44336,
};

export function priorityColor(priority: TodoPriority): Color {
  return priorityColors[priority];
}
