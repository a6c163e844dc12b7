import type { JsonObject } from '../../base/text/json_object.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';

/** Items that were found or changed. Each opens, and shows what has become of it since. */
interface FoundItems {
  readonly kind: 'eventCardList';
  readonly text: string;
  readonly items: readonly AgendaItem[];
  /** Lines that describe a change, each with the old and the new value. */
  readonly changes?: readonly string[];
  readonly unused?: string;
  /** A change that waits for the user's word. `changes` describes it. */
  readonly change?: AskedChange;
  readonly isDone?: boolean;
}

/** A proposed change. Exactly what is shown is stored, whatever has been said since. */
interface AskedChange {
  readonly action: string;
  readonly question: string;
  readonly askedAt: DateTime;
  /** The new values, by the id of the item. */
  readonly newFields: Readonly<Record<string, JsonObject>>;
  /** Whether all later days of a series change, too. */
  readonly isForAll?: boolean;
}

/** A list on which the user takes away the ticks of items that are not to be worked on. */
export interface TickedItems {
  readonly untickedIds?: readonly string[];
  /** Whether nothing is left to do. */
  readonly isDone?: boolean;
}

/** Items that are deleted once the user confirms it. */
interface ItemsToDelete extends TickedItems {
  readonly kind: 'deleteConfirm';
  readonly items: readonly AgendaItem[];
  /** Items that go with all later days of their series. */
  readonly endingIds?: readonly string[];
}

interface DraftList<Kind extends string> extends TickedItems {
  readonly kind: Kind;
  readonly text: string;
  readonly importType: 'events' | 'todos';
  /**
   * Only one of the two lists is shown. The other keeps the fields that only its kind has, while the user tries both.
   */
  readonly events: readonly CalendarEvent[];
  readonly todos: readonly TodoItem[];
  /** The calendar, or the list below, for items that have none of their own. */
  readonly categoryId: string;
  readonly listId: string;
  readonly importedIds?: readonly string[];
  /** Words of the request that have no effect. */
  readonly unused?: string;
  /** Whether the items are the days of one plan, which is shown on a calendar. */
  readonly isPlan?: boolean;
}

/**
 * Events or todos that are proposed. Nothing is stored before the user confirms. `eventImportCard` and `todoImportCard`
 * make it.
 */
export type ItemDrafts = DraftList<'eventListImport'> | DraftList<'todoList'>;

export type ItemCards = FoundItems | ItemsToDelete | ItemDrafts;
