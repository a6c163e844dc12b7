import { looseInteger } from '../../base/text/loose_numbers.ts';
import type { Clock } from '../../base/time/clock.ts';
import type { CloudKind } from '../../cloud/cloud_kind.ts';
import { isEarlierCopy } from '../../cloud/pull/apply_rows.ts';
import type { SyncQueueManager } from '../../cloud/queue/sync_queue_manager.ts';
import { knownDetails } from '../../events/cloud/known_details.ts';
import { isEditedItem } from '../../events/cloud/merge_item.ts';
import { MetSeries } from '../../events/cloud/met_series.ts';
import { unknownFieldsOf, withUnknownFields } from '../../events/cloud/unknown_fields.ts';
import { inStep } from '../../events/model/sync_record.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { originIn } from '../../events/series/series_family.ts';
import type { SeriesContext } from '../../events/series/series_item.ts';
import { withFinishedMark } from '../actions/finished_series.ts';
import type { TodoManager } from '../changes/todo_manager.ts';
import { removeTipTodosAfterPull } from '../page/welcome_tips.ts';
import { dayOfTodoSeries, joinDoubledTodos, mergeTodo, mergeTodoSeries } from './merge_todo.ts';
import { todoFromCloudMap } from './read_todo.ts';
import { type TodoFormNeeds, todoToCloudMap } from './todo_form.ts';

interface CloudTodoNeeds extends TodoFormNeeds, SeriesContext {
  readonly clock: Pick<Clock, 'today' | 'now'>;
  readonly todos: TodoManager;
  readonly queue: Pick<SyncQueueManager, 'waitingDeletion'>;
}

const silently = { sync: false, touch: false };

export function cloudTodos(needs: CloudTodoNeeds): CloudKind<TodoItem> {
  const { todos, relations, queue, expander, clock } = needs;
  const met = new MetSeries<TodoItem>();
  const withMark = (todo: TodoItem) => withFinishedMark(expander, todo, clock.now);
  const written = todoToCloudMap(new TodoItem({}), needs);
  const known = { ...written, ext_data: { ...written.ext_data, ...knownDetails } };
  const kind: CloudKind<TodoItem> = {
    entityType: 'todo',
    label: '待办',
    after: ['todoList', 'todoTag'],
    // These also change when another todo is dragged, or when a day of the series is deleted or changed alone.
    byProducts: ['sortOrder', 'handPlace', 'exDates', 'pendingCloudRelations'],
    toPushItem: todo => ({
      clientId: todo.id,
      data: withUnknownFields(todoToCloudMap(todo, needs), todo.unknownCloudFields),
      userData: todoPushUserData(todo),
    }),
    toDeletion: (id, previous) => ({
      clientId: id,
      data: null,
      ...(previous && { userData: todoPushUserData(previous) }),
    }),
    withRemoteId: (todo, remoteId) => todo.copyWith({ remoteId }),
    fromRow(row, present) {
      const todo = todoFromCloudMap(row, present, relations);
      const unknownCloudFields = unknownFieldsOf(Object(row.data), known);
      return unknownCloudFields ? todo.copyWith({ unknownCloudFields }) : todo;
    },
    async change(work) {
      await todos.change(edit =>
        work({
          find({ id, clientId, data, isDeleted }) {
            const stored = todos.findByRemoteId(id);
            if (stored) return edit.getTodo(stored.id);
            const own = edit.getTodo(clientId);
            if (own?.remoteId.trim() === '') return own;
            // Another device may have changed the same day of a series alone: both todos are one. A todo that repeats
            // is no such day, but all that follows it.
            const isDay = !isDeleted && looseInteger(Object(data).repeat_type) === 0;
            const origin = isDay && originIn(clientId);
            const isSameDay = ({ id, remoteId, recurrence }: TodoItem) =>
              remoteId === '' && !recurrence && originIn(id) === origin;
            return (origin && todos.todos.find(isSameDay)) || null;
          },
          put(todo, present, isUnsent) {
            const isTaken = !present && edit.getTodo(todo.id) !== null;
            const marked = todo.copyWith({
              id: isTaken ? crypto.randomUUID() : todo.id,
              ...(isUnsent ? { syncStatus: 'pending' } : inStep),
              needsCloudSync: isUnsent,
            });
            edit.addTodo(marked, silently);
            if (!present) met.addNew(marked.id);
          },
          remove: (_, present) => present && edit.deleteTodo(present.id, silently),
        }),
      );
      for (const versions of met.take()) {
        await todos.change(edit => {
          const writes = mergeTodoSeries(needs, versions, todos.todos, met);
          const updated = writes.updated.map(withMark);
          met.noteMerged(todos.todos, updated);
          edit.apply({ ...writes, updated });
        });
      }
    },
    merge({ mine, theirs, previous, isTurned }) {
      // A todo that was deleted elsewhere comes back when somebody has worked on it.
      if (!theirs) {
        if (previous) met.addDeleted('theirs', mine, previous);
        const former = previous && withoutDeleted(previous, mine);
        return former && !isEditedItem(mine, former) ? null : mine;
      }
      const { remoteId } = theirs;
      const former = previous ?? dayOfTodoSeries(needs, todos.todos, mine, theirs);
      if (!former) return isEarlierCopy(mine, theirs, mine.remoteId) ? theirs : mine.copyWith({ remoteId });
      const versions = { mine, theirs, previous: former, isTurned };
      if (former.recurrence) met.add(versions);
      const hasLostList = isDeletedHere('todoList', former.listId);
      const merged = mergeTodo(expander, versions);
      return withMark(merged.copyWith({ ...relations.merge(versions, hasLostList), remoteId }));
    },
    outlives(theirs, previous) {
      met.addDeleted('mine', theirs, previous);
      return false;
    },
    async afterPull({ changed }) {
      met.clear();
      if (changed.has('todo')) {
        await todos.change(edit => edit.apply(joinDoubledTodos(needs, todos.todos)));
      }
      if (changed.size > 0) await relations.findAgain();
      if (changed.has('todo')) await removeTipTodosAfterPull(todos);
    },
  };
  return kind;

  /** The former todo without the list and tags that were deleted here since: to lose them is no edit. */
  function withoutDeleted(previous: TodoItem, { listId }: TodoItem): TodoItem {
    return previous.copyWith({
      listId: isDeletedHere('todoList', previous.listId) ? listId : previous.listId,
      tagIds: previous.tagIds.filter(id => !isDeletedHere('todoTag', id)),
    });
  }

  function isDeletedHere(kind: 'todoList' | 'todoTag', id: string): boolean {
    return queue.waitingDeletion(kind, id) !== null;
  }
}

/** Two digits: whether the todo has reminders, and whether it is done. */
function todoPushUserData({ reminders, isCompleted }: TodoItem): string {
  return `${reminders?.length ? 1 : 0}${isCompleted ? 1 : 0}`;
}
