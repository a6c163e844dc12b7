import type { Services } from '../../app_state/services.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import { moveItem } from '../../events/series/move_item.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { RefusedChangeError } from '../../storage/refused_change_error.ts';
import type { ActionRequest } from '../conversation/action_request.ts';
import { findItemById } from '../conversation/candidate_items.ts';
import type { ChangedItem } from '../conversation/conversation_memory.ts';
import { readSpans } from '../words/named_spans.ts';
import { changeItem } from './change_item.ts';
import { updateItem } from './update_item.ts';

/** Undoes the assistant's change of an item, unless somebody has changed it since. */
export async function restoreItem(services: Services, { before, after }: ChangedItem): Promise<AgendaItem> {
  const stored = findItemById(services, after.id);
  if (!stored) throw new RefusedChangeError('它已被删除');
  // Days of a series may have had times of their own, which are not known any more.
  if (before.recurrence || after.recurrence)
    throw new RefusedChangeError('重复的事项不能一句话改回，请点开它修改');
  if (writtenText(stored) !== writtenText(after))
    throw new RefusedChangeError('它后来又有改动，请点开它修改');

  const { title, description, location, start, end, allDay, reminders } = before;
  const fields = { title, description, location, start, end, allDay, reminders };
  const isTodo = before instanceof TodoItem && stored instanceof TodoItem;
  const restored =
    writtenText(before) === writtenText(after)
      ? stored
      : await changeItem(services, stored, {
          change: item => item.copyWith(fields),
          ...(isTodo && { todoFields: { priority: before.priority } }),
        });
  const isTicked = isTodo && before.isCompleted !== stored.isCompleted;
  return isTicked ? updateItem(services, restored, { is_completed: before.isCompleted }) : restored;
}

/** All that the assistant can change, apart from the check mark. */
function writtenText(item: AgendaItem): string {
  const { id, is_completed, ...fields } = item.toBriefMap();
  return JSON.stringify([fields, item.reminders?.map(reminder => reminder.toJson())]);
}

/** The day that a text brings back after it was taken out of its series: 恢复这周四的合唱团. */
export function skippedDay(text: string, { services, askedAt }: ActionRequest): CalendarEvent | null {
  const [day] = /恢复|还原|照常|照旧/.test(text) ? readSpans(text, askedAt.date) : [];
  const isSkipped = ({ title, exDates }: CalendarEvent) =>
    day && text.includes(title) && exDates?.some(date => date.isSameDay(day.first));
  const series = services.get(eventManagerKey).events.find(isSkipped);
  const start = series?.deviceStart();
  if (!day || !start) return null;
  const single = series?.copyWith({ recurrence: null, exDates: null });
  return single ? moveItem(single, { start: start.addDays(day.first.daysSince(start)) }) : null;
}
