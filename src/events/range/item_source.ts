import type { DateTime } from '../../base/time/date_time.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';
import type { TodoItem } from '../model/todo_item.ts';

/** Everything on the calendar is one or the other; notes, records and lessons come as events. */
export type AgendaItem = CalendarEvent | TodoItem;

/** One kind of item that the calendar shows. */
export interface ItemSource {
  /**
   * All that may show on these days; more does no harm. Series come as they are stored. What has not changed is the same
   * object as the last time: then it need not be placed and drawn again.
   */
  itemsBetween(firstDay: DateTime, lastDay: DateTime): readonly AgendaItem[];
}
