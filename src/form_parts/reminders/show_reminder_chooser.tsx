import type { EventReminder } from '../../events/model/event_reminder.ts';
import type { Presenter } from '../../ui_common/dialogs/presenter.ts';
import { isCompactScreen } from '../../ui_common/look/screen_layout.ts';
import type { ReminderChooserOptions } from './reminder_chooser.ts';
import { ReminderChooser } from './reminder_chooser.tsx';

/** Null when the user turns away. */
export function showReminderChooser(
  presenter: Presenter,
  options: ReminderChooserOptions,
): Promise<readonly EventReminder[] | null> {
  return presenter.showAdaptiveFormSheet<readonly EventReminder[]>(
    isCompactScreen(window.innerWidth, window.innerHeight) ? '选择提醒' : '提醒设定',
    close => <ReminderChooser {...options} close={close} />,
    { maxWidth: 340 },
  );
}
