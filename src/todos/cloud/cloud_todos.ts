import type { CloudKind } from '../../cloud/cloud_kind.ts';
import { isEdited } from '../../cloud/pull/apply_rows.ts';
import type { SyncQueueManager } from '../../cloud/queue/sync_queue_manager.ts';
import { knownDetails } from '../../events/cloud/known_details.ts';
import { unknownFieldsOf, withUnknownFields } from '../../events/cloud/unknown_fields.ts';
import { inStep } from '../../events/model/sync_record.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import type { TodoManager } from '../changes/todo_manager.ts';
import { removeTipTodosAfterPull } from '../page/welcome_tips.ts';
import { mergeTodo } from './merge_todo.ts';
import { todoFromCloudMap } from './read_todo.ts';
import { type TodoFormNeeds, todoToCloudMap } from './todo_form.ts';

interface CloudTodoNeeds extends TodoFormNeeds {
  readonly todos: TodoManager;
  readonly queue: Pick<SyncQueueManager, 'waitingDeletion'>;
}

const silently = { sync: false, touch: false };

export function cloudTodos(needs: CloudTodoNeeds): CloudKind<TodoItem> {
  const { todos, relations, queue } = needs;
  const written = todoToCloudMap(new TodoItem({}), needs);
  const known = { ...written, ext_data: { ...written.ext_data, ...knownDetails } };
  const kind: CloudKind<TodoItem> = {
    entityType: 'todo',
    label: '待办',
    after: ['todoList', 'todoTag'],
    // Another todo was dragged, or one of its days was deleted or changed alone.
    byProducts: ['sortOrder', 'exDates', 'pendingCloudRelations'],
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
    change: work =>
      todos.change(edit =>
        work({
          find({ id, clientId }) {
            const stored = todos.findByRemoteId(id);
            if (stored) return edit.getTodo(stored.id);
            const own = edit.getTodo(clientId);
            return own?.remoteId.trim() === '' ? own : null;
          },
          put(todo, present, isUnsent) {
            const isTaken = !present && edit.getTodo(todo.id) !== null;
            const marked = todo.copyWith({
              id: isTaken ? crypto.randomUUID() : todo.id,
              ...(isUnsent ? { syncStatus: 'pending' } : inStep),
              needsCloudSync: isUnsent,
            });
            edit.addTodo(marked, silently);
          },
          remove: (_, present) => present && edit.deleteTodo(present.id, silently),
        }),
      ),
    merge({ mine, theirs, previous }) {
      // What was deleted elsewhere comes back.
      if (!theirs) {
        const former = previous && withoutDeleted(previous, mine);
        return isEdited(kind, { toPayload: todo => todo.toJson() }, { mine, previous: former }) ? mine : null;
      }
      if (!previous) return mine.copyWith({ remoteId: theirs.remoteId });
      const versions = { mine, theirs, previous };
      const hasLostList = isDeletedHere('todoList', previous.listId);
      return mergeTodo(versions).copyWith(relations.merge(versions, hasLostList));
    },
    async afterPull({ changed }) {
      if (changed.size > 0) await relations.findAgain();
      if (changed.has('todo')) await removeTipTodosAfterPull(todos);
    },
  };
  return kind;

  /** As it was, but for the list and the tags that were deleted here since: that is no edit of the todo. */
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

/** Whether it has reminders, and whether it is done. */
function todoPushUserData({ reminders, isCompleted }: TodoItem): string {
  return `${reminders?.length ? 1 : 0}${isCompleted ? 1 : 0}`;
}
