import type { DateTime } from '../../base/time/date_time.ts';
import { type ItemVersions, mergeExDates } from '../../events/cloud/merge_event.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { editedFields } from '../../events/operations/edited_fields.ts';
import { mergeChecklists } from '../changes/merge_checklists.ts';

export type TodoVersions = ItemVersions<TodoItem>;

/**
 * What was changed here stays, the rest is taken over. Of lists and marks, what both have done holds. `CloudRelations` knows
 * what becomes of its list and tags.
 */
export function mergeTodo({ mine, theirs, previous }: TodoVersions): TodoItem {
  const { remoteId } = theirs;
  const merged = theirs.copyWith({ ...editedFields(previous, mine), remoteId });
  return merged.copyWith({
    exDates: mergeExDates({ mine, theirs, previous }),
    repeatOffsetDate: laterMark(merged, theirs, previous),
    checklist: mergeChecklists(theirs, mine, previous),
  });
}

/** Where both have ticked days of a series. */
function laterMark(merged: TodoItem, theirs: TodoItem, previous: TodoItem): DateTime | null {
  const [own, other, former] = [merged, theirs, previous].map(({ repeatOffsetDate: mark }) => mark ?? null);
  const isTickedThere = other && (!former || other.daysSince(former) > 0);
  return isTickedThere && (!own || other.isAfter(own)) ? other : (own ?? null);
}
