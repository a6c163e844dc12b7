import type { Presenter } from '../dialogs/presenter.ts';
import type { Color } from '../look/color.ts';
import { CustomColorPicker } from './custom_color_picker.tsx';

/** Null when the user turns away. */
export function pickCustomColor(presenter: Presenter, initialColor: Color): Promise<Color | null> {
  return presenter.showAdaptiveFormSheet<Color>('选择自定义颜色', close => (
    <CustomColorPicker initialColor={initialColor} onSave={close} onCancel={() => close(null)} />
  ));
}
