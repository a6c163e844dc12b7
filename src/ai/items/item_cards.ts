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
  /** What is or would be another one, with its old and its new value. */
  readonly changes?: readonly string[];
  readonly unused?: string;
  /** Made once the user says so. */
  readonly change?: AskedChange;
  readonly isDone?: boolean;
}

/** What is shown is what is stored, whatever has been said since. */
interface AskedChange {
  readonly action: string;
  readonly question: string;
  readonly askedAt: DateTime;
  /** By the id of the item. */
  readonly newFields: Readonly<Record<string, JsonObject>>;
  /** Of what repeats, all later days. */
  readonly isForAll?: boolean;
}

/** Those of a list that are to be worked on. */
export interface TickedItems {
  readonly untickedIds?: readonly string[];
  /** Nothing is left to do. */
  readonly isDone?: boolean;
}

/** Items that are deleted once the user says so. */
interface ItemsToDelete extends TickedItems {
  readonly kind: 'deleteConfirm';
  readonly items: readonly AgendaItem[];
  /** Those that go with all later days of their series. */
  readonly endingIds?: readonly string[];
}

interface DraftList<Kind extends string> extends TickedItems {
  readonly kind: Kind;
  readonly text: string;
  readonly importType: 'events' | 'todos';
  /** One of the two lists is shown. The other keeps what only its kind has, while the user tries both. */
  readonly events: readonly CalendarEvent[];
  readonly todos: readonly TodoItem[];
  /** For those that have none of their own. */
  readonly categoryId: string;
  readonly listId: string;
  readonly importedIds?: readonly string[];
  /** What was said and does nothing. */
  readonly unused?: string;
  /** Its days belong together, and are shown on a calendar. */
  readonly isPlan?: boolean;
}

/** Events or todos that are proposed, and not stored before the user says so. `eventImportCard` and `todoImportCard` make it. */
export type ItemDrafts = DraftList<'eventListImport'> | DraftList<'todoList'>;

export type ItemCards = FoundItems | ItemsToDelete | ItemDrafts;
