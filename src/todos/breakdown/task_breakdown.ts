import { ServiceKey, type Services } from '../../app_state/services.ts';
import type { TodoChecklistItem } from '../../events/model/todo_checklist_item.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';

/** Cuts tasks into steps, with the help of the assistant. */
export interface TaskBreakdown {
  /** The steps of a task; none when nothing usable has come. */
  requestTaskBreakdown(title: string, signal?: AbortSignal): Promise<readonly TodoChecklistItem[]>;
  /** Lets the user look through the steps of the todo, and stores what they keep. */
  reviewSteps: (todo: TodoItem, options: { readonly isNew: boolean }) => Promise<void>;
}

export const taskBreakdownKey = new ServiceKey<TaskBreakdown>('taskBreakdown');

/** Cuts a todo into steps. Resolves when the user sees them, or hears that there are none. */
export async function runTaskBreakdown(
  services: Services,
  todo: TodoItem,
  options: { readonly isNew: boolean },
): Promise<void> {
  const breakdown = services.get(taskBreakdownKey);
  const checklist = await breakdown.requestTaskBreakdown(todo.title);
  if (checklist.length > 0) void breakdown.reviewSteps(todo.copyWith({ checklist }), options);
  else services.get(toastCenterKey).showOverlayToast('分解任务失败，请稍后重试');
}
