import AddRounded from '@mui/icons-material/AddRounded';
import { useContext } from 'react';
import { labelEntry } from '../../../ui_common/labels/label_entry.tsx';
import { cssColor } from '../../../ui_common/look/color.ts';
import type { MenuEntry, MenuSection } from '../../../ui_common/menus/menu_section.ts';
import { DropdownField } from '../../../ui_common/segments/dropdown_field.tsx';
import { ServicesContext } from '../../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../../ui_common/state/use_notifier.tsx';
import type { CalendarAccount } from '../calendar_account.ts';
import { calendarAccountManagerKey } from '../calendar_account_manager.ts';
import type { CalendarCategory } from '../calendar_category.ts';
import { showCalendarEditor } from '../editor/show_calendar_editor.tsx';

interface CalendarSelectorProps {
  /** The id of the chosen calendar. */
  readonly value: string;
  readonly onChange: (categoryId: string) => void;
  /** Which calendars are offered: those that take events, unless told. */
  readonly isSelectable?: ((category: CalendarCategory) => boolean) | undefined;
  readonly width?: number;
  readonly height?: number;
  readonly disabled?: boolean;
  /** Name that a calendar made here has at first. */
  readonly newName?: string | undefined;
}

/** The field of a form that chooses the calendar of an event. */
export function CalendarSelector({
  value,
  onChange,
  isSelectable = ({ isWritable }) => isWritable,
  width = 100,
  height = 28,
  disabled = false,
  newName,
}: CalendarSelectorProps) {
  const services = useContext(ServicesContext);
  const calendars = services.get(calendarAccountManagerKey);
  useNotifier(calendars.revision);
  const chosen = calendars.findCalendarCategory(value);

  async function choose(id: string): Promise<void> {
    const chosenId = id === newCalendar ? (await showCalendarEditor(services, { name: newName }))?.id : id;
    if (chosenId !== undefined && chosenId !== value) onChange(chosenId);
  }

  return (
    <DropdownField
      label={chosen?.name ?? '选择日历'}
      semanticLabel={`日历：${chosen?.name ?? '未选择'}`}
      choices={calendarSections(calendars.accounts, value, isSelectable, createEntry)}
      onChange={choose}
      menuWidth={180}
      minWidth={width}
      maxWidth={width}
      maxLines={1}
      height={height}
      disabled={disabled}
      {...(chosen && { dotColor: cssColor(chosen.color) })}
    />
  );
}

/** The value of the menu entry that makes a new calendar. */
const newCalendar = '';
const createEntry = { value: newCalendar, label: '新建分类', icon: AddRounded };

/** The calendars as sections of a menu, one for each account. `last` stands at the end of the first one. */
export function calendarSections(
  accounts: readonly CalendarAccount[],
  chosenId: string,
  isSelectable: (category: CalendarCategory) => boolean,
  last?: MenuEntry<string>,
): readonly MenuSection<string>[] {
  return accounts.flatMap(({ displayName, calendars }, index) => {
    const entries = calendars
      .filter(isSelectable)
      .map(category => labelEntry(category.id, category, category.id === chosenId));
    if (entries.length === 0) return [];
    return [{ title: displayName, entries: index === 0 && last ? [...entries, last] : entries }];
  });
}
