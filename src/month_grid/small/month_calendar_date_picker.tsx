/*
 * Draws the dialog content for picking a date: a header with the label and the way back to today,
 * the month title, the days and the buttons. `MonthCalendarDatePickerState` holds the picked day,
 * the month in sight and the choice between solar and lunar. The controls change that state, and
 * the labels and the month are read from it again. Nothing leaves the dialog until `close` is
 * called.
 */
import Button from '@mui/material/Button';
import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { PickedDate } from '../../calendar_core/lunar/picked_date.ts';
import { Spoken } from '../../ui_common/cards/spoken.tsx';
import { DialogButtons } from '../../ui_common/dialogs/dialog_buttons.tsx';
import type { Close } from '../../ui_common/dialogs/presenter.ts';
import { StickyFoot } from '../../ui_common/dialogs/sticky_foot.tsx';
import { Hint } from '../../ui_common/hints/hint.tsx';
import { CalendarSwitch } from '../../ui_common/pickers/dates/calendar_switch.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { WeekdayHeader } from '../months/weekday_header.tsx';
import styles from './month_calendar_date_picker.module.css';
import { type DatePickerOptions, MonthCalendarDatePickerState } from './month_calendar_date_picker.ts';
import { PickerMonthTitle } from './picker_month_title.tsx';
import { PickerMonths } from './picker_months.tsx';

interface MonthCalendarDatePickerProps extends DatePickerOptions {
  /**
   * Gets the picked date on confirming and null on cancelling, so a caller has to tell the two
   * apart.
   */
  readonly close: Close<PickedDate>;
}

/** A date picked in a month. Shown by `showWheelDatePicker`. */
export function MonthCalendarDatePicker({ close, ...options }: MonthCalendarDatePickerProps) {
  const { clock } = useService(deviceKey);
  const ticker = useService(tickerKey);
  const { weekStart } = useService(appSettingsKey);
  // The state reads `initialDate` in its constructor only, so another date handed in later does
  // not move the selection.
  const picker = useViewState(MonthCalendarDatePickerState, { ...options, clock, ticker });
  // The title and the pages share this index, and turning either one leaves the picked day alone.
  // With 5 January picked and March in sight, confirming still gives 5 January.
  const { monthIndex } = picker;
  // Only `all` lets the user change calendars. With `lunar` the picker starts out lunar and stays
  // so, as nothing else here calls `showLunar`.
  const hasSwitch = options.dateType === 'all';

  return (
    <div className={styles.picker}>
      <div className={hasSwitch ? `${styles.header} ${styles.hasSwitch}` : styles.header}>
        {hasSwitch && (
          <CalendarSwitch
            value={picker.isLunar}
            onChange={isLunar => picker.showLunar(isLunar)}
            minSegmentWidth={52}
          />
        )}
        <Hint title={picker.fullLabel} describeChild>
          <div className={styles.label} aria-live="polite">
            <Spoken as={picker.fullLabel}>{picker.shortLabel}</Spoken>
          </div>
        </Hint>
        <Button
          className={styles.today}
          aria-label="返回今天"
          disabled={picker.isTodayShown}
          onClick={() => picker.returnToToday()}
        >
          今天
        </Button>
      </div>
      <PickerMonthTitle value={monthIndex} onChange={index => picker.showMonth(index)} />
      <WeekdayHeader weekStart={weekStart} inset={0} />
      <PickerMonths
        index={monthIndex}
        onIndexChange={index => picker.showMonth(index)}
        selection={picker.selection}
      />
      <StickyFoot className={styles.buttons}>
        <DialogButtons>
          <Button onClick={() => close(null)}>取消</Button>
          <Button variant="contained" onClick={() => close(picker.pickedDate)}>
            确定
          </Button>
        </DialogButtons>
      </StickyFoot>
    </div>
  );
}
