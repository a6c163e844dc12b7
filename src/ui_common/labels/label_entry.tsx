import CircleRounded from '@mui/icons-material/CircleRounded';
import type { MenuEntry } from '../menus/menu_section.ts';
import type { Label } from './label_editor.ts';

/** The menu entry of a list, a group or a calendar, with its dot. */
export function labelEntry<T>(value: T, { name, color }: Label, selected: boolean): MenuEntry<T> {
  return { value, label: name, icon: CircleRounded, iconColor: color, selected, maxLines: 1 };
}
