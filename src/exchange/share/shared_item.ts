import type { Services } from '../../app_state/services.ts';
import {
  clockText,
  formatTimeRange,
  monthDayText,
  nearDateText,
} from '../../calendar_core/days/date_texts.ts';
import { compactLabel, upcomingLabel } from '../../calendar_ui/day/item_labels.ts';
import { findItem } from '../../calendar_ui/panel/find_item.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { canShareItem } from '../../events/operations/item_sharer.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { lastDayOfSpan } from '../../events/range/item_days.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';

/** An item as its card shows it to the user, before friends see it. */
export interface SharedItem {
  readonly item: AgendaItem;
  readonly entry: ViewEntry;
  /** 待办, 生日, or what its calendar is called. */
  readonly label: string;
}

export function toSharedItem(services: Services, item: AgendaItem): SharedItem {
  const entry = services.get(agendaItemsKey).toViewEntry(item);
  const calendar = services.get(calendarAccountManagerKey).findCalendarCategory(item.categoryId);
  const label = (compactLabel(entry) === null && calendar?.name.trim()) || upcomingLabel(entry);
  return { item, entry, label };
}

/** The item as it is stored by now; null when it is gone, or has nothing to show any more. */
export function findSharedItem(services: Services, item: AgendaItem): AgendaItem | null {
  const { id, categoryId } = item;
  const kind = item instanceof TodoItem ? 'todo' : 'event';
  const found = findItem(services, { id, categoryId, kind })?.item ?? null;
  return found && canShareItem(services, found) ? found : null;
}

/** "5月1日 全天", "5月1日 - 5月3日，共 3 天", "5月1日 09:00 - 10:30", "5月1日 22:00 - 5月2日 08:00" */
export function sharedTimeText(entry: ViewEntry): string {
  const { start, end, allDay } = entry;
  const day = monthDayText(start);
  const last = lastDayOfSpan(entry);
  const count = last.daysSince(start.date) + 1;
  if (count === 1) return `${day} ${allDay ? '全天' : formatTimeRange(start, end)}`;
  if (allDay) return `${day} - ${nearDateText(last, start)}，共 ${count} 天`;
  return `${day} ${clockText(start)} - ${end ? `${nearDateText(end, start)} ${clockText(end)}` : ''}`;
}

export function defaultShareTitle(items: readonly SharedItem[]): string {
  return items[0]?.entry.title.trim() || '日程分享';
}
