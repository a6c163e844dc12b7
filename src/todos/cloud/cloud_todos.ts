import type { CloudKind } from '../../cloud/cloud_kind.ts';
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
}

const silently = { sync: false, touch: false };

export function cloudTodos(needs: CloudTodoNeeds): CloudKind<TodoItem> {
  const { todos, relations } = needs;
  const written = todoToCloudMap(new TodoItem({}), needs);
  const known = { ...written, ext_data: { ...written.ext_data, ...knownDetails } };
  return {
    entityType: 'todo',
    label: '待办',
    after: ['todoList', 'todoTag'],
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
      if (!theirs) return mine;
      if (!previous) return mine.copyWith({ remoteId: theirs.remoteId });
      const versions = { mine, theirs, previous };
      return mergeTodo(versions).copyWith(relations.merge(versions));
    },
    async afterPull({ changed }) {
      if (changed.size > 0) await relations.findAgain();
      if (changed.has('todo')) await removeTipTodosAfterPull(todos);
    },
  };
}

/** Whether it has reminders, and whether it is done. */
function todoPushUserData({ reminders, isCompleted }: TodoItem): string {
  return `${reminders?.length ? 1 : 0}${isCompleted ? 1 : 0}`;
}
