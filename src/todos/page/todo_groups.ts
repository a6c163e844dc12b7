import { deviceKey } from '../../app_state/device_services.ts';
import type { TodoGroupType } from '../../app_state/enumerations.ts';
import type { Services } from '../../app_state/services.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { todoManagerKey } from '../changes/todo_manager.ts';
import {
  groupTodosByDate,
  groupTodosByList,
  groupTodosByPriority,
  groupTodosByTag,
  type TodoGroup,
} from '../store/group_todos.ts';
import { todoAccountStoreKey } from '../store/todo_account_store.ts';
import { todoTagManagerKey } from '../store/todo_tag_manager.ts';

/** The groups of a view that hold something. */
export function shownGroups(
  services: Services,
  view: TodoGroupType,
  todos: readonly TodoItem[],
): readonly TodoGroup[] {
  return groupsOf(services, view, todos).filter(group => group.todos.length > 0);
}

function groupsOf(services: Services, view: TodoGroupType, todos: readonly TodoItem[]): readonly TodoGroup[] {
  switch (view) {
    case 'date': {
      const { today } = services.get(deviceKey).clock;
      // nextOccurrence is passed as a bare function, so it must not depend on being called on its
      // manager.
      return groupTodosByDate(todos, services.get(todoManagerKey).nextOccurrence, today);
    }
    case 'list':
      return groupTodosByList(todos, services.get(todoAccountStoreKey).allTodoLists);
    case 'tag':
      return groupTodosByTag(todos, services.get(todoTagManagerKey).tags);
    // Priority ends up here, and so would a group type added later, without a type error.
    default:
      return groupTodosByPriority(todos);
  }
}
