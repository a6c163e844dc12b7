import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { specialAccountId } from '../../events/calendars/built_in_calendars.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { isBuiltinDayItem } from '../../events/range/builtin_day_key.ts';
import { monthDaysOfSpan } from '../../events/range/item_days.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import { shownColor } from '../../events/range/view_entry.ts';
import { clocksElsewhere, withClocks } from '../../events/texts/clocks_elsewhere.ts';
import { editorDateLabel } from '../../events/texts/item_time_text.ts';
import { describeReminder } from '../../events/texts/reminder_text.ts';
import type { Color } from '../../ui_common/look/color.ts';
import { repeatLabel, specialDayLabel } from '../day/item_labels.ts';
import { type FoundItem, isMilestone } from './find_item.ts';

/** What the panel says of an item. A text is empty where there is nothing to say. */
export interface ItemInfo {
  readonly title: string;
  readonly color: Color | null;
  readonly time: string;
  /** How many days the item goes on. */
  readonly dayCount: number;
  readonly repeats: string;
  readonly reminders: string;
  readonly description: string;
  readonly location: string;
  readonly calendar: string;
  /** The tag of a note or a record. */
  readonly tag: string;
  readonly isReadOnly: boolean;
  /** Whether the day that is shown is done, if it is one of a todo. */
  readonly isCompleted: boolean;
}

export function itemInfoOf(services: Services, { item, series }: FoundItem): ItemInfo {
  const { year: currentYear } = services.get(deviceKey).clock.today;
  const category = services.get(calendarAccountManagerKey).findCalendarCategory(item.categoryId);
  const todo = item instanceof TodoItem ? item : null;
  const other = services.get(agendaItemsKey).otherItem(item.id);
  const isUndated = todo?.start === null;
  return {
    title: item.displayTitle(currentYear),
    color: shownColor(item, category),
    ...timeOf(item, currentYear),
    repeats: isUndated ? '' : repeatsOf({ item, series }),
    reminders: isUndated ? '' : remindersOf(item, category),
    description: other?.lockedText ?? item.description?.trim() ?? '',
    location: item.location?.trim() ?? '',
    // No calendar is named for todos, which are all in the same one.
    calendar: todo ? '' : (specialDayLabel(item.specialData) ?? category?.name ?? ''),
    tag: other?.tag ?? '',
    isReadOnly: category !== null && !category.isWritable && category.accountId !== specialAccountId,
    isCompleted: todo?.isCompletedFor() === true,
  };
}

function timeOf(item: AgendaItem, currentYear: number): Pick<ItemInfo, 'time' | 'dayCount'> {
  const start = item.deviceStart();
  if (!start) return { time: '', dayCount: 1 };
  const span = { start, end: item.deviceEnd(), allDay: item.allDay };
  const { first, last } = monthDaysOfSpan(span);
  const isLunar = !(item instanceof TodoItem) && item.specialData?.isLunar;
  const time = editorDateLabel(span, { currentYear, isLunar });
  const clocks = clocksElsewhere(item, span);
  return { time: clocks ? withClocks(time, clocks) : time, dayCount: last - first + 1 };
}

/** How often an item takes place. Festivals and milestones are days of their own, though they belong to a series. */
function repeatsOf({ item, series }: FoundItem): string {
  const isComputed = isBuiltinDayItem(item) || isMilestone(item);
  return isComputed && !item.recurrence ? '' : repeatLabel(series);
}

function remindersOf(item: AgendaItem, category: CalendarCategory | null): string {
  const reminders =
    item instanceof TodoItem
      ? item.reminders
      : item.effectiveReminders(category?.googleDefaultReminders ?? null);
  return (reminders ?? [])
    .map(({ trigger }) => describeReminder(trigger, item.allDay))
    .filter(text => text !== '')
    .join('、');
}
