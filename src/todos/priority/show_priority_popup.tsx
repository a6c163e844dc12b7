import FlagOutlined from '@mui/icons-material/FlagOutlined';
import FlagRounded from '@mui/icons-material/FlagRounded';
import type { TodoPriority } from '../../app_state/enumerations.ts';
import { priorityColor } from '../../events/range/view_entry.ts';
import type { Presenter } from '../../ui_common/dialogs/presenter.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { priorityLabels } from '../store/priority_labels.ts';

/** Asks for a priority. Null when the user turned away; `current` is null for several todos that differ. */
export function showPriorityPopup(
  presenter: Presenter,
  current: TodoPriority | null,
  anchor: Anchor,
): Promise<TodoPriority | null> {
  const entries = priorityLabels.map(([value, label]) => ({
    value,
    label,
    icon: priorityIcon(value),
    iconColor: priorityColor(value),
    selected: value === current,
  }));
  const sections = [{ title: '设置优先级', entries }];
  return presenter.showAnchoredMenu(sections, anchor, { alignStart: true, width: 180, maxHeight: 300 });
}

export function priorityIcon(priority: TodoPriority) {
  return priority === 'none' ? FlagOutlined : FlagRounded;
}
