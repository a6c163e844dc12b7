import { TodoPriority } from '../../app_state/enumerations.ts';
import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import { parseInteger, textForm } from '../../base/text/stored_values.ts';

type TodoDefaults = Pick<
  AppSettings,
  | 'formListMode'
  | 'lastTodoListId'
  | 'formPriorityMode'
  | 'lastTodoPriority'
  | 'formTagsMode'
  | 'lastTodoTagIds'
>;

const last = '__last__';

/**
 * The list of a new todo: the one that the user has set, or else the last one chosen. It is the same for priority and
 * tags.
 */
export function defaultTodoListId({ formListMode, lastTodoListId }: TodoDefaults): string {
  return formListMode === last ? lastTodoListId : formListMode;
}

export function defaultTodoPriority({ formPriorityMode, lastTodoPriority }: TodoDefaults): TodoPriority {
  if (formPriorityMode === last) return lastTodoPriority;
  return TodoPriority.values[parseInteger(formPriorityMode) ?? 0] ?? 'none';
}

export function defaultTodoFormTagIds({ formTagsMode, lastTodoTagIds }: TodoDefaults): readonly string[] {
  return formTagsMode === last ? lastTodoTagIds : readTagIds(formTagsMode);
}

/** Reads tag ids from JSON; "default" and whatever cannot be read are no tags. */
function readTagIds(text: string): readonly string[] {
  try {
    const ids: unknown = JSON.parse(text);
    return Array.isArray(ids) ? ids.flatMap(id => textForm(id) ?? []) : [];
  } catch {
    return [];
  }
}

export interface TodoChoice {
  readonly listId?: string | undefined;
  readonly tagIds?: readonly string[] | undefined;
  readonly priority?: TodoPriority | undefined;
}

/** Settings that keep what was chosen by hand: the next new todos begin with it. */
export function rememberedChoice({ listId, tagIds, priority }: TodoChoice): Partial<TodoDefaults> {
  return {
    ...(listId !== undefined && { lastTodoListId: listId }),
    ...(tagIds !== undefined && { lastTodoTagIds: tagIds }),
    ...(priority !== undefined && { lastTodoPriority: priority }),
  };
}
