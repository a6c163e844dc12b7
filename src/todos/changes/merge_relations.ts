import { mergeStringLists } from '../../base/text/merge_string_lists.ts';
import type { TodoRelations } from '../../events/model/pending_relations.ts';

/**
 * The list and tags that a form leaves a todo with, beside its other changes: what has changed elsewhere since the form
 * was opened stays.
 */
export function mergeRelations(
  stored: TodoRelations,
  edited: TodoRelations,
  opened: TodoRelations,
): TodoRelations {
  return {
    listId: edited.listId === opened.listId ? stored.listId : edited.listId,
    tagIds: mergeStringLists(opened.tagIds, edited.tagIds, stored.tagIds),
  };
}
