import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { statutoryDayTableKey } from '../../calendar_core/days/statutory_day_table.ts';
import { recurrenceExpanderKey } from '../../calendar_core/recurrence/recurrence_expander.ts';
import { cloudEngineKey } from '../../cloud/cloud_engine.ts';
import { syncQueueManagerKey } from '../../cloud/queue/sync_queue_manager.ts';
import type { SyncedKind } from '../../cloud/synced_kind.ts';
import { todoManagerKey } from '../changes/todo_manager.ts';
import { todoAccountStoreKey } from '../store/todo_account_store.ts';
import type { TodoList } from '../store/todo_list.ts';
import type { TodoTag } from '../store/todo_tag.ts';
import { todoTagManagerKey } from '../store/todo_tag_manager.ts';
import { CloudRelations } from './cloud_relations.ts';
import { cloudTodoLists } from './cloud_todo_lists.ts';
import { cloudTodoTags } from './cloud_todo_tags.ts';
import { cloudTodos } from './cloud_todos.ts';

interface SyncedLabels {
  readonly lists: SyncedKind<TodoList>;
  readonly tags: SyncedKind<TodoTag>;
}

export function joinCloud(services: Services, synced: SyncedLabels): void {
  const cloud = services.get(cloudEngineKey);
  const todos = services.get(todoManagerKey);
  const accounts = services.get(todoAccountStoreKey);
  const tags = services.get(todoTagManagerKey);
  const relations = new CloudRelations(todos, accounts, tags);
  const queue = services.get(syncQueueManagerKey);
  cloud.addKind(cloudTodoLists({ accounts, relations, queue, synced: synced.lists }));
  cloud.addKind(cloudTodoTags({ tags, relations, queue, synced: synced.tags }));
  const expander = services.get(recurrenceExpanderKey);
  const statutoryDays = services.get(statutoryDayTableKey);
  const { clock } = services.get(deviceKey);
  cloud.addKind(cloudTodos({ todos, relations, queue, expander, statutoryDays, clock }));
}
