/*
 * Shows the reminders of an item as one row that opens a chooser when pressed. One component binds
 * the row to a date section, reading from it and writing the choice back; the other knows only its
 * props and hands the choice to a callback.
 */
import NotificationsNoneRounded from '@mui/icons-material/NotificationsNoneRounded';
import type { EventReminder } from '../../events/model/event_reminder.ts';
import { describeReminder } from '../../events/texts/reminder_text.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { SettingsRow } from '../../ui_common/rows/settings_row.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { showReminderChooser } from '../reminders/show_reminder_chooser.tsx';
import type { DateSectionState } from './date_section.ts';
import styles from './reminder_row.module.css';

interface ReminderRowProps {
  readonly section: DateSectionState;
}

export function ReminderRow({ section }: ReminderRowProps) {
  const reminders = useNotifier(section, () => section.reminders);
  const { allDay } = useNotifier(section, () => section.dates);
  return <RemindersRow {...{ reminders, allDay }} onChange={chosen => section.setReminders(chosen)} />;
}

interface RemindersRowProps {
  readonly label?: string;
  readonly reminders: readonly EventReminder[];
  readonly allDay: boolean;
  readonly onChange: (reminders: readonly EventReminder[]) => void;
}

/** The row of the reminders, for forms without a date section. */
export function RemindersRow({ label = '提醒', reminders, allDay, onChange }: RemindersRowProps) {
  const presenter = useService(presenterKey);

  async function choose() {
    const chosen = await showReminderChooser(presenter, { reminders, allDay });
    // Without a result nothing changes. An empty list is truthy, so a choice of no reminders is
    // still passed on.
    if (chosen) onChange(chosen);
  }

  // The suffix is part of the text, so a continuous reminder stays apart from a plain one at the
  // same time. Equal texts are merged below, where each text also serves as the React key and must
  // be unique.
  const texts = reminders.map(
    ({ trigger, continuous }) => describeReminder(trigger, allDay) + (continuous ? ' · 持续' : ''),
  );
  return (
    <SettingsRow
      fieldIcon={<NotificationsNoneRounded />}
      title={label}
      trailing={
        texts.length > 0 ? (
          <span className={styles.reminders}>
            {[...new Set(texts)].map(text => (
              <span key={text}>{text}</span>
            ))}
          </span>
        ) : (
          '不提醒'
        )
      }
      onClick={choose}
    />
  );
}
