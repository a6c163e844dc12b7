import type { Presenter } from '../../ui_common/dialogs/presenter.ts';
import { isCompactScreen } from '../../ui_common/look/screen_layout.ts';
import type { RepeatOptions } from './custom_repeat_editor.ts';
import type { ChosenRepeat } from './repeat_chooser.ts';
import { RepeatChooser } from './repeat_chooser.tsx';

/** Asks how an item repeats. Null when the user turns away; without a rule the item does not repeat. */
export function showRepeatChooser(
  presenter: Presenter,
  options: RepeatOptions,
): Promise<ChosenRepeat | null> {
  return presenter.showAdaptiveFormSheet<ChosenRepeat>(
    isCompactScreen(window.innerWidth, window.innerHeight) ? '选择重复方式' : '日程重复方式',
    close => <RepeatChooser {...options} close={close} />,
    { maxWidth: 320 },
  );
}
