import { ServiceKey } from '../../app_state/services.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';
import type { TodoItem } from '../model/todo_item.ts';

/**
 * What was found in a text or worked out is looked through and changed by the user before it is stored. Each sheet is
 * done when it is closed.
 */
export interface FoundItemsReview {
  reviewEvents(events: readonly CalendarEvent[]): Promise<void>;
  reviewTodos(todos: readonly TodoItem[]): Promise<void>;
}

export const foundItemsReviewKey = new ServiceKey<FoundItemsReview>('foundItemsReview');
