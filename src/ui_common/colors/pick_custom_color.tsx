import type { Presenter } from '../dialogs/presenter.ts';
import type { Color } from '../look/color.ts';

/** Asks for any colour. Null when the user turns away. */
export async function pickCustomColor(presenter: Presenter, initialColor: Color): Promise<Color | null> {
  // The first page shows colours too, and must not have to load the whole picker.
  const { CustomColorPicker } = await import('./custom_color_picker.tsx');
  return presenter.showAdaptiveFormSheet<Color>('选择自定义颜色', close => (
    <CustomColorPicker initialColor={initialColor} onSave={close} onCancel={() => close(null)} />
  ));
}
