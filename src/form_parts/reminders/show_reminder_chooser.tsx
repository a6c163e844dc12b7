import type { EventReminder } from '../../events/model/event_reminder.ts';
import type { Presenter } from '../../ui_common/dialogs/presenter.ts';
import { isCompactScreen } from '../../ui_common/look/screen_layout.ts';
import type { ReminderChooserOptions, ReminderChooserState } from './reminder_chooser.ts';
import { ReminderChooser } from './reminder_chooser.tsx';

/**
 * Asks for the reminders of an item. Null for 取消, or when nothing was changed. Whoever goes back, or presses beside it,
 * keeps what is ticked, as in any list of ticks.
 */
export async function showReminderChooser(
  presenter: Presenter,
  options: ReminderChooserOptions,
): Promise<readonly EventReminder[] | null> {
  let shown: ReminderChooserState | null = null;
  const show = (chooser: ReminderChooserState | null) => {
    shown = chooser;
  };
  const chosen = await presenter.showAdaptiveFormSheet<readonly EventReminder[]>(
    isCompactScreen(window.innerWidth, window.innerHeight) ? '选择提醒' : '提醒设定',
    close => <ReminderChooser {...options} onShown={show} close={close} />,
    { maxWidth: 340 },
  );
  return chosen ?? (shown as ReminderChooserState | null)?.changedReminders ?? null;
}
