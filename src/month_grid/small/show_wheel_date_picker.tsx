import type { PickedDate } from '../../calendar_core/lunar/picked_date.ts';
import type { Presenter } from '../../ui_common/dialogs/presenter.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import type { DatePickerOptions } from './month_calendar_date_picker.ts';
import { MonthCalendarDatePicker } from './month_calendar_date_picker.tsx';

interface ShownDatePickerOptions extends DatePickerOptions {
  /** The control at which the picker opens on a wide window, instead of in the middle. */
  readonly anchor?: Anchor;
}

/** Asks for a date in a month, in spite of its name. Null when the user turns away. */
export function showWheelDatePicker(
  presenter: Presenter,
  { anchor, ...options }: ShownDatePickerOptions,
): Promise<PickedDate | null> {
  return presenter.showAdaptiveFormSheet<PickedDate>(
    '选择日期',
    close => <MonthCalendarDatePicker {...options} close={close} />,
    { maxWidth: anchor ? 360 : 460, anchor, isTitleHidden: true },
  );
}
