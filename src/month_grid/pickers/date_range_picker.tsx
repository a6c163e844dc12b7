/*
 * Shows a `DateRangePickerState` as a form: label, month title, weekdays, pages of months and two
 * buttons. Presses on days and keys change the state, and the new render follows from it. The
 * month index is shared by the title and the pager, and either one changes it through `showMonth`.
 * The form closes with the range, or with null on cancelling, and cannot be confirmed while the
 * range has no end.
 */
import Button from '@mui/material/Button';
import { type KeyboardEvent, useLayoutEffect, useRef } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { DialogButtons } from '../../ui_common/dialogs/dialog_buttons.tsx';
import type { Close } from '../../ui_common/dialogs/presenter.ts';
import { Pager } from '../../ui_common/pager/pager.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { monthCount } from '../month_geometry.ts';
import { WeekdayHeader } from '../months/weekday_header.tsx';
import styles from '../small/month_calendar_date_picker.module.css';
import { PickerMonthTitle } from '../small/picker_month_title.tsx';
import { showWeek } from '../small/picker_months.tsx';
import { type DateRange, type DateRangeOptions, DateRangePickerState } from './date_range_picker.ts';
import { RangeMonth } from './range_month.tsx';

interface DateRangePickerProps extends DateRangeOptions {
  readonly close: Close<DateRange>;
}

/** A form that asks for a range of days, picked in a month. Shown by `pickDateRange`. */
export function DateRangePicker({ close, ...options }: DateRangePickerProps) {
  const { clock } = useService(deviceKey);
  const { weekStart } = useService(appSettingsKey);
  // `close` is left out of the options, since the state knows nothing of the form around it.
  const picker = useViewState(DateRangePickerState, { ...options, clock, weekStart });
  const { monthIndex, focusedDay, range } = picker;
  // Holds all the pages, so that the day to focus is found whichever page it is on.
  const months = useRef<HTMLDivElement>(null);

  // The day may stand on another page now.
  useLayoutEffect(() => {
    // Null at first, so opening the form moves no focus here. Paging with the title or the pager
    // leaves `focusedDay` as it was, so this does not run then. The selector finds the day that is
    // the picker's `tabStop`; days of other months are empty cells, so no second button stands for
    // it.
    if (focusedDay)
      months.current?.querySelector<HTMLElement>('[tabindex="0"]')?.focus({ preventScroll: true });
  }, [focusedDay]);

  function press(event: KeyboardEvent): void {
    // Only keys that move the day lose their usual effect. Enter is refused by `pressKey`, so it
    // still presses the focused button and thereby chooses the day.
    if (picker.pressKey(event)) event.preventDefault();
  }

  return (
    <>
      <div className={styles.label} aria-live="polite">
        {picker.label}
      </div>
      <PickerMonthTitle value={monthIndex} onChange={index => picker.showMonth(index)} />
      <WeekdayHeader weekStart={weekStart} inset={0} />
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the keys are those of the days in it. */}
      <div ref={months} onKeyDown={press} onFocus={showWeek}>
        <Pager
          index={monthIndex}
          count={monthCount}
          onIndexChange={index => picker.showMonth(index)}
          page={index => <RangeMonth picker={picker} index={index} weekStart={weekStart} />}
        />
      </div>
      <div className={styles.buttons}>
        <DialogButtons>
          <Button onClick={() => close(null)}>取消</Button>
          <Button variant="contained" disabled={!range} onClick={() => close(range)}>
            确定
          </Button>
        </DialogButtons>
      </div>
    </>
  );
}
