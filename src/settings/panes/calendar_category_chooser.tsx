import HistoryRounded from '@mui/icons-material/HistoryRounded';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { calendarSections } from '../../events/calendars/selector/calendar_selector.tsx';
import { cssColor } from '../../ui_common/look/color.ts';
import { DropdownField } from '../../ui_common/segments/dropdown_field.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';

interface CalendarCategoryChooserProps {
  /** The id of a calendar. Any other text, also the id of one that is gone, means the calendar used last. */
  readonly value: string;
  readonly onChange: (value: string) => void;
}

const lastUsed = '__last_used__';

/** The row that chooses the calendar of new events. */
export function CalendarCategoryChooser({ value, onChange }: CalendarCategoryChooserProps) {
  const calendars = useService(calendarAccountManagerKey);
  useNotifier(calendars.revision);
  const chosen = calendars.findCalendarCategory(value);
  const label = chosen?.name ?? '上次使用';
  const lastEntry = { value: lastUsed, label: '上次使用', icon: HistoryRounded, selected: !chosen };
  const sections = calendarSections(calendars.accounts, value, ({ isWritable }) => isWritable);
  return (
    <DropdownField
      label={label}
      semanticLabel={`日程分类：${label}`}
      choices={[{ entries: [lastEntry] }, ...sections]}
      onChange={onChange}
      menuWidth={180}
      maxWidth={160}
      maxLines={1}
      height={34}
      {...(chosen && { dotColor: cssColor(chosen.color) })}
    />
  );
}
