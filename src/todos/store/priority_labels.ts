import type { TodoPriority } from '../../app_state/enumerations.ts';

/** The names of the priorities, the highest first, as groups and menus show them. */
export const priorityLabels: readonly (readonly [TodoPriority, string])[] = [
  ['high', '高优先级'],
  ['medium', '中优先级'],
  ['low', '低优先级'],
  ['none', '无优先级'],
];
