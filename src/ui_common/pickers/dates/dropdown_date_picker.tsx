/*
 * Connects the state of a date picker with one of two forms, wheels on a compact screen and
 * dropdown lists otherwise. The state is created here and not in the forms, which take the same
 * props and only display it and report input. Confirming closes the dialog with the picked date,
 * cancelling with null.
 */
import { deviceKey } from '../../../app_state/device_services.ts';
import type { PickedDate } from '../../../calendar_core/lunar/picked_date.ts';
import type { Close } from '../../dialogs/presenter.ts';
import { toastCenterKey } from '../../feedback/toast_center.ts';
import { useCompactScreen } from '../../look/use_screen.tsx';
import { useService } from '../../state/services_context.tsx';
import { useViewState } from '../../state/use_view_state.tsx';
import { CalendarSwitch } from './calendar_switch.tsx';
import { DateLists } from './date_lists.tsx';
import { type DropdownDateOptions, DropdownDatePickerState } from './dropdown_date_picker.ts';
import { WheelDatePicker } from './wheel_date_picker.tsx';

interface DropdownDatePickerProps extends DropdownDateOptions {
  readonly close: Close<PickedDate>;
}

/** A date picked on wheels, or from lists on a wide window. Shown by `showDropdownDatePicker`. */
export function DropdownDatePicker({ close, ...options }: DropdownDatePickerProps) {
  const { clock } = useService(deviceKey);
  const toasts = useService(toastCenterKey);
  const isCompact = useCompactScreen();
  const picker = useViewState(DropdownDatePickerState, { ...options, clock, toasts });
  // False unless both calendars are allowed, also when `dateType` is left out, which the state
  // treats as solar.
  const calendarSwitch = options.dateType === 'all' && (
    <CalendarSwitch
      value={picker.isLunar}
      onChange={isLunar => picker.showLunar(isLunar)}
      minSegmentWidth={72}
    />
  );
  // `confirm` must be called at the press, not earlier: it first takes over what a wheel still
  // shows.
  const Form = isCompact ? WheelDatePicker : DateLists;
  return (
    <Form
      picker={picker}
      calendarSwitch={calendarSwitch}
      onConfirm={() => close(picker.confirm())}
      onCancel={() => close(null)}
    />
  );
}
