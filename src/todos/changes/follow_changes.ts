import type { RecordChange } from '../../app_state/effects.ts';
import type { UsageEvents } from '../../app_state/usage_events.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import type { MovedDay, TodoTrackers } from '../../events/model/todo_trackers.ts';
import { type TrackingLink, trackingLinkToJson } from '../../events/model/tracking_link.ts';
import { changesToTell } from '../../storage/item_edit.ts';
import { doneDays } from '../actions/finished_series.ts';
import { isTipId, type TodoChange } from './todo_edit.ts';

/** The changes that are sent. Tips stay on this device. */
export function todosToTell(changes: readonly TodoChange[]): readonly RecordChange[] {
  return changesToTell(
    'todo',
    changes.filter(({ id }) => !isTipId(id)),
  );
}

/** Creates the trackers of links that are new or lead to another tracker. */
export async function createTrackers(
  trackers: TodoTrackers | null,
  changes: readonly TodoChange[],
): Promise<void> {
  for (const { before, after, sync } of changes) {
    const link = sync && after?.recurrence ? after.trackingLink : null;
    const isNew = link && textOf(link) !== textOf(before?.trackingLink);
    if (isNew) await trackers?.ensureTrackerForTodoLink(link);
  }
}

/**
 * Moves the records of done days when their series has moved. What was done stays done, day for day, and nothing would
 * find the records when such a day is opened again.
 */
export async function moveTickRecords(
  trackers: TodoTrackers | null,
  expander: RecurrenceExpander,
  changes: readonly TodoChange[],
): Promise<void> {
  const own = changes.filter(({ sync }) => sync);
  const links = new Map(own.map(({ before }) => [linkOf(before)?.seriesId, linkOf(before)]));
  for (const [seriesId, link] of links) {
    if (!link) continue;
    const daysOf = (todos: readonly (TodoItem | null)[]) =>
      todos
        .flatMap(todo => (todo && linkOf(todo)?.seriesId === seriesId ? doneDays(expander, todo) : []))
        .sort((a, b) => a.epochDay - b.epochDay);
    const [from, to] = [daysOf(own.map(({ before }) => before)), daysOf(own.map(({ after }) => after))];
    // Something was ticked, opened or deleted: no day has moved.
    if (from.length !== to.length) continue;
    const moved = from.flatMap((day, at): MovedDay[] => {
      const now = to[at];
      return now && !now.isSameDay(day) ? [[day, now]] : [];
    });
    if (moved.length > 0) await trackers?.moveTodoRecords(link, moved);
  }
}

function linkOf(todo: TodoItem | null): TrackingLink | null {
  return todo?.recurrence ? todo.trackingLink : null;
}

function textOf(link: TrackingLink | null | undefined): string {
  return link ? JSON.stringify(trackingLinkToJson(link)) : '';
}

/** The lists into which the user has put todos. */
export function gainedLists(changes: readonly TodoChange[]): readonly string[] {
  return byUser(changes).flatMap(({ before, after }) =>
    after && after.listId !== before?.listId ? after.listId : [],
  );
}

/** The tags that the user has given to todos. */
export function gainedTags(changes: readonly TodoChange[]): readonly string[] {
  const own = byUser(changes);
  // A new todo may be the later part of a series, which had its tags before.
  const earlier = new Set(own.flatMap(({ before }) => before?.tagIds ?? []));
  return own.flatMap(({ before, after }) => {
    const hadBefore = (id: string) => (before ? before.tagIds.includes(id) : earlier.has(id));
    return after?.tagIds.filter(id => !hadBefore(id)) ?? [];
  });
}

function byUser(changes: readonly TodoChange[]): readonly TodoChange[] {
  return changes.filter(({ id, sync }) => sync && !isTipId(id));
}

/** Counts what the user does with todos. Tips are no todos of the user's own. */
export function recordUsage(usage: UsageEvents, changes: readonly TodoChange[]): void {
  for (const { id, before, after, sync } of changes) {
    if (!sync || isTipId(id)) continue;
    if (!after) usage.record('delete_todo');
    else if (!before) usage.record('create_todo');
    else if (before.isCompleted !== after.isCompleted) {
      usage.record('client_action', {
        action: after.isCompleted ? 'action_todo_complete' : 'action_todo_reopen',
        has_due_date: String(after.start !== null),
        priority: after.priority,
        has_recurrence: String(after.recurrence !== null),
      });
    }
  }
}
