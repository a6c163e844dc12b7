import type { TodoPriority } from '../../app_state/enumerations.ts';
import type { Color } from '../../ui_common/look/color.ts';

const colors: Readonly<Record<TodoPriority, Color>> = {
  none: 0xffbdbdbd,
  low: 0xff03a9f4,
  medium: 0xff2196f3,
  high: 0xfff44336,
};

/** @public */
export function priorityColor(priority: TodoPriority): Color {
  return colors[priority];
}
