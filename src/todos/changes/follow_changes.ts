import type { ChangeEffects, RecordChange } from '../../app_state/effects.ts';
import type { UsageEvents } from '../../app_state/usage_events.ts';
import type { TodoTrackers } from '../../events/model/todo_trackers.ts';
import { type TrackingLink, trackingLinkToJson } from '../../events/model/tracking_link.ts';
import { changedDays } from '../../events/store/changed_days.ts';
import type { DayChanges } from '../../storage/day_changes.ts';
import type { TodoTagManager } from '../store/todo_tag_manager.ts';
import { isTipId, type TodoChange } from './todo_edit.ts';

/** Who does something when todos have changed. */
export interface TodoFollowers {
  /** Null: there are none, and what ticks record waits for them. */
  readonly trackers: TodoTrackers | null;
  /** Of the calendar that shows the todos. */
  readonly days: DayChanges;
  readonly tags: Pick<TodoTagManager, 'tags' | 'findTag' | 'markTagsUsed'>;
  readonly effects: ChangeEffects;
  readonly usage: UsageEvents;
}

/** Runs in this order what follows changes that are stored. A step that fails costs only itself. */
export async function followChanges(
  changes: readonly TodoChange[],
  { trackers, days, tags, effects, usage }: TodoFollowers,
  sendTrackerRecords: () => Promise<void>,
): Promise<void> {
  const byUser = changes.filter(({ sync }) => sync);
  const gained = gainedTags(byUser.filter(({ id }) => !isTipId(id)));
  const queued = queuedTodos(changes.filter(({ after }) => after));
  const steps: readonly (readonly [failure: string, run: () => unknown])[] = [
    ['追踪项目会在首次记录时创建', () => createTrackers(trackers, byUser)],
    ['待办追踪记录等待重试', sendTrackerRecords],
    ['日历没有更新', () => days.report(changedDays(changes))],
    ['记录待办标签使用时间失败', () => gained.length > 0 && tags.markTagsUsed(gained)],
    ['提醒没有更新', () => effects.planReminders('todo', idsOf(changes))],
    ['待办等待下次同步', () => queued.length > 0 && effects.queue(queued)],
    ['使用统计没有记录', () => recordUsage(usage, byUser)],
    ['小组件没有更新', () => byUser.length > 0 && effects.redrawWidgets('todo')],
  ];
  for (const [failure, run] of steps) {
    try {
      await run();
    } catch (error) {
      console.error(`${failure}: ${error}`);
    }
  }
}

/** Tips stay on this device. */
export function queuedTodos(changes: readonly TodoChange[]): readonly RecordChange[] {
  return changes.flatMap(({ id, before, after, sync }): RecordChange[] => {
    const record = after ?? before;
    if (!record || !sync || isTipId(id)) return [];
    const operation = after ? (before ? 'update' : 'create') : 'delete';
    return [{ kind: 'todo', operation, record }];
  });
}

function idsOf(changes: readonly TodoChange[]): readonly string[] {
  return changes.map(({ id }) => id);
}

/** For links of repeating todos that are new or lead to another tracker. */
async function createTrackers(trackers: TodoTrackers | null, changes: readonly TodoChange[]): Promise<void> {
  for (const { before, after } of changes) {
    const link = after?.recurrence ? after.trackingLink : null;
    const isNew = link && textOf(link) !== textOf(before?.trackingLink);
    if (isNew) await trackers?.ensureTrackerForTodoLink(link);
  }
}

function textOf(link: TrackingLink | null | undefined): string {
  return link ? JSON.stringify(trackingLinkToJson(link)) : '';
}

function gainedTags(changes: readonly TodoChange[]): readonly string[] {
  // A new todo may be the later part of a series, which had its tags before.
  const earlier = new Set(changes.flatMap(({ before }) => before?.tagIds ?? []));
  return changes.flatMap(({ before, after }) => {
    const hadBefore = (id: string) => (before ? before.tagIds.includes(id) : earlier.has(id));
    return after?.tagIds.filter(id => !hadBefore(id)) ?? [];
  });
}

/** Counts what the user does with todos. Tips are no todos of the user's own. */
function recordUsage(usage: UsageEvents, changes: readonly TodoChange[]): void {
  for (const { id, before, after } of changes) {
    if (isTipId(id)) continue;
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
