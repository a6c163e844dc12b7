import { ServiceKey } from '../../app_state/services.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';
import type { TodoItem } from '../model/todo_item.ts';

/**
 * Lets the user look through and change what was found in a text or worked out, before it is stored. Each call ends
 * when its sheet is closed.
 */
export interface FoundItemsReview {
  reviewEvents(events: readonly CalendarEvent[]): Promise<void>;
  reviewTodos(todos: readonly TodoItem[]): Promise<void>;
}

export const foundItemsReviewKey = new ServiceKey<FoundItemsReview>('foundItemsReview');
