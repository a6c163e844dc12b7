/*
 * Builds the menu of a single calendar: a section of actions and, below it, a palette of colours.
 * Which actions have a value depends on the account type, the flags of the calendar and the
 * services at hand. A picked action comes back from the presenter as a function and is run after
 * that, whereas a picked colour goes straight to onColorChange while the menu is still shown.
 */
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import DownloadRounded from '@mui/icons-material/DownloadRounded';
import EditRounded from '@mui/icons-material/EditRounded';
import SyncRounded from '@mui/icons-material/SyncRounded';
import UploadRounded from '@mui/icons-material/UploadRounded';
import VisibilityOffOutlined from '@mui/icons-material/VisibilityOffOutlined';
import VisibilityOutlined from '@mui/icons-material/VisibilityOutlined';
import { useState } from 'react';
import type { Services } from '../../../app_state/services.ts';
import { ColorPaletteRow } from '../../../ui_common/colors/color_palette_row.tsx';
import { materialColorsAndBlack } from '../../../ui_common/colors/palettes.ts';
import { presenterKey } from '../../../ui_common/dialogs/presenter.ts';
import type { Color } from '../../../ui_common/look/color.ts';
import type { Anchor } from '../../../ui_common/menus/menu_place.ts';
import type { MenuEntry } from '../../../ui_common/menus/menu_section.ts';
import { subscriptionAccountId } from '../built_in_calendars.ts';
import type { CalendarAccount } from '../calendar_account.ts';
import { calendarActionsKey, offeredActions } from '../calendar_actions.ts';
import type { CalendarCategory } from '../calendar_category.ts';
import { categoryFilterKey } from '../category_filter.ts';
import { canDeleteCalendar, deleteCalendar } from '../editor/delete_calendar.ts';
import { showCalendarEditor } from '../editor/show_calendar_editor.tsx';

/** Shows the menu of a calendar, with its colours. */
export async function showCalendarMenu(
  services: Services,
  category: CalendarCategory,
  account: CalendarAccount,
  anchor: Anchor,
  onColorChange: (color: Color) => void,
): Promise<void> {
  // A section without entries: the palette sits in its footer, so picking a colour is not a choice
  // that showAnchoredMenu would return.
  const colors = { entries: [], footer: () => <Colors color={category.color} onChange={onColorChange} /> };
  const sections = [{ entries: calendarMenuItems(services, category, account) }, colors];
  const chosen = await services
    .get(presenterKey)
    .showAnchoredMenu(sections, anchor, { width: 276, maxHeight: 480, leastHeight: 360, alignStart: true });
  await chosen?.();
}

/**
 * Each value is either a function to run or something falsy when the action does not apply, and
 * offeredActions turns the list into menu entries. The conditions are read once, when the menu is
 * built.
 */
export function calendarMenuItems(
  services: Services,
  category: CalendarCategory,
  { type }: CalendarAccount,
): readonly MenuEntry<() => unknown>[] {
  const { id, accountId, isWritable, calendarUrl } = category;
  const { updateCalendar, importInto, exportCalendar } = services.get(calendarActionsKey);
  const filter = services.get(categoryFilterKey);
  // The label follows the filter: while it is empty, the entry offers to show this calendar alone.
  // Once it holds calendar A, the entry for A offers to take it out, and the entry for B offers to
  // add B.
  const isSingledOut = filter.value.has(id);
  // A calendar that cannot be written to may still be edited if it belongs to the subscription
  // account or has an address of its own.
  const canEdit = isWritable || accountId === subscriptionAccountId || calendarUrl !== '';
  return offeredActions([
    {
      value: () => filter.toggle(id),
      label: isSingledOut ? '移除显示' : filter.value.size > 0 ? '加入显示' : '仅显示此日历',
      icon: isSingledOut ? VisibilityOffOutlined : VisibilityOutlined,
    },
    {
      value: type !== 'local' && updateCalendar && (() => updateCalendar(category)),
      label: '更新',
      icon: SyncRounded,
    },
    {
      value: canEdit && (() => showCalendarEditor(services, { category })),
      label: '编辑',
      icon: EditRounded,
    },
    {
      value: canDeleteCalendar(category) && (() => deleteCalendar(services, category)),
      label: '删除',
      icon: DeleteOutlineRounded,
      destructive: true,
    },
    { value: isWritable && importInto && (() => importInto(category)), label: '导入', icon: DownloadRounded },
    { value: exportCalendar && (() => exportCalendar(category)), label: '导出', icon: UploadRounded },
  ]);
}

interface ColorsProps {
  readonly color: Color;
  readonly onChange: (color: Color) => void;
}

/** The colours in the menu, which stays open so that one after the other can be tried. */
function Colors({ color, onChange }: ColorsProps) {
  // The colour passed in was fixed when the menu opened, so the current choice is kept here.
  // Without this state the palette would go on marking the first colour.
  const [chosen, setChosen] = useState(color);
  const choose = (next: Color) => {
    setChosen(next);
    onChange(next);
  };
  return <ColorPaletteRow value={chosen} onChange={choose} colors={materialColorsAndBlack} />;
}
