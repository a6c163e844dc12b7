import type { TodoPriority } from '../../app_state/enumerations.ts';
import { ServiceKey } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import type { ViewEntry } from '../range/view_entry.ts';

/** What a new item begins with. */
export interface NewItemInput {
  readonly tab?: 'event' | 'todo' | undefined;
  /** A day without a time gets the next full hour. */
  readonly start?: DateTime | undefined;
  /** Text for the title. */
  readonly text?: string | undefined;
  /** List, tags and priority are for a new todo only. */
  readonly listId?: string | undefined;
  readonly tagIds?: readonly string[] | undefined;
  readonly priority?: TodoPriority | undefined;
}

interface EditorPlace {
  /** On a wide window the editor opens at this control instead of in the middle. */
  readonly anchor?: Anchor | undefined;
}

/** Which item it is. Everything else is read anew from where it is stored. */
type EditedItem = Pick<ViewEntry, 'id' | 'kind' | 'categoryId'>;

/** The forms in which items are made and changed. What they give is true when something was saved. */
export interface ItemEditor {
  showEventEditor(input?: NewItemInput & EditorPlace): Promise<boolean>;
  /** Opens a new todo made from one of the common reminders, which the user chooses first. */
  createFromCommonReminder(input: NewItemInput): Promise<boolean>;
  /** Opens the form of an item, or says why it cannot be edited. */
  editViewEntry(item: EditedItem, anchor?: Anchor): Promise<boolean>;
  /** Whether there is a form for items of this kind. */
  canEdit(item: EditedItem): boolean;
}

export const itemEditorKey = new ServiceKey<ItemEditor>('itemEditor');
