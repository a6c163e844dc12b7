import { DateTime } from '../../base/time/date_time.ts';
import type { TodoChecklistItem } from '../../events/model/todo_checklist_item.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { mergeRelations, mergeStringLists } from '../changes/merge_relations.ts';

interface TodoVersions {
  readonly mine: TodoItem;
  readonly theirs: TodoItem;
  readonly previous: TodoItem;
}

/**
 * For a todo that was changed here and elsewhere: what cannot be merged value by value. Both have ticked, added a
 * sub-task, moved it or taken a day out of its series, and all of that holds.
 */
export function mergeTodo(merged: TodoItem, versions: TodoVersions): TodoItem {
  const { mine, theirs, previous } = versions;
  const relations = mergeRelations(theirs, mine, previous);
  const hasTime = timesOf(mine) !== timesOf(previous);
  return merged.copyWith({
    ...(hasTime && timeFieldsOf(mine)),
    ...relations,
    pendingCloudRelations: theirs.copyWith(relations).pendingCloudRelations,
    exDates: mergeExDates(versions),
    repeatOffsetDate: laterMark(merged, versions),
    checklist: mergeChecklists(versions),
  });
}

function timesOf(todo: TodoItem): string {
  return JSON.stringify(timeFieldsOf(todo));
}

/** An end alone, or a lunar date without its start, would make no sense. */
function timeFieldsOf(todo: TodoItem) {
  const { start, startTimezone, startTimezoneDefinition, end, endTimezone, endTimezoneDefinition } = todo;
  const { allDay, specialData } = todo;
  return {
    ...{ start, startTimezone, startTimezoneDefinition, end, endTimezone, endTimezoneDefinition },
    ...{ allDay, specialData },
  };
}

function mergeExDates({ mine, theirs, previous }: TodoVersions): readonly DateTime[] | null {
  const [former, own, other] = [previous, mine, theirs].map(
    ({ exDates }) => exDates?.map(date => date.formatDateKey()) ?? [],
  );
  const days = mergeStringLists(former ?? [], own ?? [], other ?? []);
  return days.length > 0 ? days.flatMap(day => DateTime.parse(day) ?? []) : null;
}

/** Where both have ticked days of a series. */
function laterMark(merged: TodoItem, { theirs, previous }: TodoVersions): DateTime | null {
  const [own, other, former] = [merged, theirs, previous].map(({ repeatOffsetDate: mark }) => mark);
  const isTickedThere = other && (!former || other.daysSince(former) > 0);
  return isTickedThere && (!own || other.isAfter(own)) ? other : (own ?? null);
}

function mergeChecklists({ mine, theirs, previous }: TodoVersions): readonly TodoChecklistItem[] {
  const textOf = ({ checklist }: TodoItem) =>
    JSON.stringify(checklist.map(({ content, isCompleted }) => [content, isCompleted]));
  if (textOf(mine) === textOf(previous)) return theirs.checklist;
  if (textOf(theirs) === textOf(previous)) return mine.checklist;
  const contentsOf = ({ checklist }: TodoItem) => checklist.map(({ content }) => content);
  const contents = mergeStringLists(contentsOf(previous), contentsOf(mine), contentsOf(theirs));
  return contents.flatMap(content => {
    const [own, other, former] = [mine, theirs, previous].map(({ checklist }) =>
      checklist.find(entry => entry.content === content),
    );
    const isTicked = own && own.isCompleted !== former?.isCompleted;
    return (isTicked ? own : (other ?? own)) ?? [];
  });
}
