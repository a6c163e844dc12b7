import CircleRounded from '@mui/icons-material/CircleRounded';
import type { MenuEntry } from '../menus/menu_section.ts';
import type { Label } from './label_editor.ts';

/** A list, a group or a calendar to choose from a menu, with its dot. */
export function labelEntry<T>(value: T, { name, color }: Label, selected: boolean): MenuEntry<T> {
  return { value, label: name, icon: CircleRounded, iconColor: color, selected, maxLines: 1 };
}
