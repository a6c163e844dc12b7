/*
 * Opens a date picker in an adaptive sheet and gives back what was picked. Both exported functions
 * go through `show` and differ in the dates they handle: one takes and returns a `DateTime` and
 * offers solar dates only, the other keeps a `PickedDate`, which may be lunar.
 * `DatePickerForStyle` then decides between lists and a month by the user's setting.
 */
import { useState } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { type PickedDate, toPickedDate, toSolarDate } from '../../calendar_core/lunar/picked_date.ts';
import type { Close, Presenter } from '../../ui_common/dialogs/presenter.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import type { PickerDateType } from '../../ui_common/pickers/dates/dropdown_date_picker.ts';
import { DropdownDatePicker } from '../../ui_common/pickers/dates/dropdown_date_picker.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { MonthCalendarDatePicker } from '../small/month_calendar_date_picker.tsx';

/** Asks for a day, from lists or in a month, as the user likes it. Null when they turn away. */
export async function showDatePickerForStyle(
  presenter: Presenter,
  initialDate: DateTime,
  anchor?: Anchor,
): Promise<DateTime | null> {
  // The sheet works with `PickedDate`, so the day is converted on the way in and again on the way
  // out.
  const picked = await show(presenter, toPickedDate(initialDate), 'solar', anchor);
  return picked && toSolarDate(picked);
}

/** Asks for a day in forms that take lunar dates too. */
export function showSheetDatePicker(
  presenter: Presenter,
  initialDate: PickedDate,
  anchor?: Anchor,
): Promise<PickedDate | null> {
  // The picked date is returned unconverted, so the caller still learns whether it is lunar.
  return show(presenter, initialDate, 'all', anchor);
}

/**
 * The title is hidden in the sheet but still has to be given. A sheet with an anchor is at most
 * 360 wide, one without 460.
 */
function show(
  presenter: Presenter,
  initialDate: PickedDate,
  dateType: PickerDateType,
  anchor: Anchor | undefined,
): Promise<PickedDate | null> {
  return presenter.showAdaptiveFormSheet<PickedDate>(
    '选择日期',
    close => <DatePickerForStyle initialDate={initialDate} dateType={dateType} close={close} />,
    { maxWidth: anchor ? 360 : 460, anchor, isTitleHidden: true },
  );
}

interface DatePickerForStyleProps {
  readonly initialDate: PickedDate;
  readonly dateType: PickerDateType;
  readonly close: Close<PickedDate>;
}

function DatePickerForStyle({ initialDate, ...props }: DatePickerForStyleProps) {
  const settings = useService(appSettingsKey);
  // Needed only as a start for the month when the initial date has no solar day.
  const { today } = useService(deviceKey).clock;
  // An open picker stays as it is.
  const [style] = useState(settings.datePickerStyle);
  // The lists take the date as it is, lunar or not. The month needs a solar day, so the fact that
  // the date was lunar is passed separately as `startInLunar`.
  if (style === 'dropdown') return <DropdownDatePicker {...props} initialDate={initialDate} />;
  return (
    <MonthCalendarDatePicker
      {...props}
      initialDate={toSolarDate(initialDate) ?? today}
      startInLunar={initialDate.isLunar}
    />
  );
}
