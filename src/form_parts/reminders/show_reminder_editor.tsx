/*
 * Opens ReminderEditor in an adaptive form sheet with a greatest width of 340, and resolves to the
 * trigger that the form closes with, or to null when it is cancelled.
 */
import type { ReminderTrigger } from '../../events/model/event_reminder.ts';
import type { Presenter } from '../../ui_common/dialogs/presenter.ts';
import type { ReminderEditorOptions } from './reminder_editor.ts';
import { ReminderEditor } from './reminder_editor.tsx';

/** Asks for one reminder. Null when the user turns away. */
export function showReminderEditor(
  presenter: Presenter,
  options: ReminderEditorOptions,
): Promise<ReminderTrigger | null> {
  return presenter.showAdaptiveFormSheet<ReminderTrigger>(
    '设置自定义提醒',
    close => <ReminderEditor {...options} close={close} />,
    { maxWidth: 340 },
  );
}
