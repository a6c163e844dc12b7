import type { EventReminder } from '../../events/model/event_reminder.ts';
import type { Presenter } from '../../ui_common/dialogs/presenter.ts';
import type { ReminderChooserOptions } from './reminder_chooser.ts';
import { ReminderChooser } from './reminder_chooser.tsx';

/** Null when the user turns away. */
export function showReminderChooser(
  presenter: Presenter,
  options: ReminderChooserOptions,
): Promise<readonly EventReminder[] | null> {
  return presenter.showAdaptiveFormSheet<readonly EventReminder[]>(
    '选择提醒',
    close => <ReminderChooser {...options} close={close} />,
    { maxWidth: 340 },
  );
}
