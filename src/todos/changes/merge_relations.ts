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

/** What was added and removed on one side, on top of the other. */
export function mergeStringLists(
  base: readonly string[],
  edited: readonly string[],
  stored: readonly string[],
): readonly string[] {
  if (isSameList(edited, base)) return stored;
  if (isSameList(stored, base)) return edited;
  const removed = base.filter(text => !edited.includes(text));
  const added = edited.filter(text => !base.includes(text));
  return [...new Set([...stored.filter(text => !removed.includes(text)), ...added])];
}

function isSameList(a: readonly string[], b: readonly string[]): boolean {
  return a.length === b.length && a.every((text, place) => text === b[place]);
}
