import type { PickedDate } from '../../../calendar_core/lunar/picked_date.ts';
import type { Presenter } from '../../dialogs/presenter.ts';
import type { Anchor } from '../../menus/menu_place.ts';
import type { DropdownDateOptions } from './dropdown_date_picker.ts';
import { DropdownDatePicker } from './dropdown_date_picker.tsx';

interface ShownDropdownDateOptions extends DropdownDateOptions {
  /** The control at which the picker opens on a wide window, instead of in the middle. */
  readonly anchor?: Anchor | undefined;
}

/** Asks for a date on wheels, or from lists on a wide window. Null when the user turns away. */
export function showDropdownDatePicker(
  presenter: Presenter,
  { anchor, ...options }: ShownDropdownDateOptions,
): Promise<PickedDate | null> {
  return presenter.showAdaptiveFormSheet<PickedDate>(
    '选择日期',
    close => <DropdownDatePicker {...options} close={close} />,
    { maxWidth: anchor ? 360 : 460, anchor, isTitleHidden: true },
  );
}
