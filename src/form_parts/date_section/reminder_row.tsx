import NotificationsNoneRounded from '@mui/icons-material/NotificationsNoneRounded';
import { describeReminder } from '../../events/texts/reminder_text.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { SettingsRow } from '../../ui_common/rows/settings_row.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { showReminderChooser } from '../reminders/show_reminder_chooser.tsx';
import type { DateSectionState } from './date_section.ts';
import styles from './reminder_row.module.css';
import { RowLabel } from './row_label.tsx';

interface ReminderRowProps {
  readonly section: DateSectionState;
}

export function ReminderRow({ section }: ReminderRowProps) {
  const presenter = useService(presenterKey);
  const reminders = useNotifier(section, () => section.reminders);
  const { allDay } = useNotifier(section, () => section.dates);

  async function choose() {
    const chosen = await showReminderChooser(presenter, { reminders, allDay });
    if (chosen) section.setReminders(chosen);
  }

  const texts = reminders.map(
    ({ trigger, continuous }) => describeReminder(trigger, allDay) + (continuous ? ' · 持续' : ''),
  );
  return (
    <SettingsRow
      title={<RowLabel icon={<NotificationsNoneRounded />}>提醒</RowLabel>}
      trailing={
        texts.length > 0 ? (
          <span className={styles.reminders}>
            {[...new Set(texts)].map(text => (
              <span key={text}>{text}</span>
            ))}
          </span>
        ) : (
          '无提醒'
        )
      }
      onClick={choose}
    />
  );
}
