import type { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import type { Presenter } from '../../ui_common/dialogs/presenter.ts';
import type { CustomRepeatOptions } from './custom_repeat_editor.ts';
import { CustomRepeatEditor } from './custom_repeat_editor.tsx';

/** Asks for a rule of the user's own. Null when they turn away. */
export function showCustomRepeatEditor(
  presenter: Presenter,
  options: CustomRepeatOptions,
): Promise<RecurrenceRule | null> {
  return presenter.showAdaptiveFormSheet<RecurrenceRule>(
    '自定义周期',
    close => <CustomRepeatEditor {...options} close={close} />,
    { maxWidth: 440 },
  );
}
