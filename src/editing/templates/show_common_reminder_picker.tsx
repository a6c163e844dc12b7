/*
 * Opens the picker in an adaptive sheet and hands back the draft that it closes with.
 */
import type { DateTime } from '../../base/time/date_time.ts';
import type { Presenter } from '../../ui_common/dialogs/presenter.ts';
import type { CommonReminderDraft } from './common_reminder_draft.ts';
import { CommonReminderPicker } from './common_reminder_picker.tsx';

/** Asks for a template. Null when the user turned away. */
export function showCommonReminderPicker(
  presenter: Presenter,
  initialDate?: DateTime,
): Promise<CommonReminderDraft | null> {
  // The sheet's own title is hidden because the picker draws a heading with the same words and its
  // own close button.
  return presenter.showAdaptiveFormSheet<CommonReminderDraft>(
    '常用提醒',
    close => <CommonReminderPicker initialDate={initialDate} close={close} />,
    { maxWidth: 760, isTitleHidden: true },
  );
}
