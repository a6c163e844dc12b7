import ArrowDropDownRounded from '@mui/icons-material/ArrowDropDownRounded';
import ChevronLeftRounded from '@mui/icons-material/ChevronLeftRounded';
import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import Button from '@mui/material/Button';
import ButtonBase from '@mui/material/ButtonBase';
import Tooltip from '@mui/material/Tooltip';
import type { MouseEvent } from 'react';
import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { PickedDate } from '../../calendar_core/lunar/picked_date.ts';
import { Spoken } from '../../ui_common/cards/spoken.tsx';
import { DialogButtons } from '../../ui_common/dialogs/dialog_buttons.tsx';
import { type Close, presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { SegmentedButtonGroup } from '../../ui_common/segments/segmented_button_group.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { monthCount, monthIndexSince1900 } from '../month_geometry.ts';
import { WeekdayHeader } from '../months/weekday_header.tsx';
import styles from './month_calendar_date_picker.module.css';
import { type DatePickerOptions, MonthCalendarDatePickerState } from './month_calendar_date_picker.ts';
import { PickerMonths } from './picker_months.tsx';
import { showYearMonthPanel } from './show_year_month_panel.tsx';

interface MonthCalendarDatePickerProps extends DatePickerOptions {
  readonly close: Close<PickedDate>;
}

const calendars = [
  { value: false, label: '公历' },
  { value: true, label: '农历' },
];

/** A date picked in a month. Shown by `showWheelDatePicker`. */
export function MonthCalendarDatePicker({ close, ...options }: MonthCalendarDatePickerProps) {
  const { clock } = useService(deviceKey);
  const ticker = useService(tickerKey);
  const presenter = useService(presenterKey);
  const { weekStart } = useService(appSettingsKey);
  const picker = useViewState(MonthCalendarDatePickerState, { ...options, clock, ticker });
  const { month, monthIndex } = picker;
  const hasSwitch = options.dateType === 'all';

  async function pickMonth({ currentTarget }: MouseEvent<HTMLElement>): Promise<void> {
    const picked = await showYearMonthPanel(presenter, month, currentTarget);
    if (picked) picker.showMonth(monthIndexSince1900(picked));
  }

  return (
    <div className={styles.picker}>
      <div className={hasSwitch ? `${styles.header} ${styles.hasSwitch}` : styles.header}>
        {hasSwitch && (
          <SegmentedButtonGroup
            label="历法切换"
            value={picker.isLunar}
            options={calendars}
            onChanged={isLunar => picker.showLunar(isLunar)}
            equalWidths
            minSegmentWidth={52}
          />
        )}
        <Tooltip title={picker.fullLabel} describeChild>
          <div className={styles.label} aria-live="polite">
            <Spoken as={picker.fullLabel}>{picker.shortLabel}</Spoken>
          </div>
        </Tooltip>
        <Button
          className={styles.today}
          aria-label="返回今天"
          disabled={picker.isTodayShown}
          onClick={() => picker.returnToToday()}
        >
          今天
        </Button>
      </div>
      <div className={styles.month}>
        <CvAppBarActionButton
          icon={<ChevronLeftRounded />}
          tooltip="上个月"
          size={44}
          onClick={monthIndex > 0 ? () => picker.showMonth(monthIndex - 1) : undefined}
        />
        <ButtonBase
          className={styles.title}
          aria-label={`${month.year}年${month.month}月，选择年月`}
          aria-haspopup="dialog"
          onClick={pickMonth}
        >
          {month.year}年{month.month}月
          <ArrowDropDownRounded />
        </ButtonBase>
        <CvAppBarActionButton
          icon={<ChevronRightRounded />}
          tooltip="下个月"
          size={44}
          onClick={monthIndex < monthCount - 1 ? () => picker.showMonth(monthIndex + 1) : undefined}
        />
      </div>
      <WeekdayHeader weekStart={weekStart} inset={0} />
      <PickerMonths
        index={monthIndex}
        onIndexChanged={index => picker.showMonth(index)}
        selection={picker.selection}
      />
      <div className={styles.buttons}>
        <DialogButtons>
          <Button onClick={() => close(null)}>取消</Button>
          <Button variant="contained" onClick={() => close(picker.pickedDate)}>
            确定
          </Button>
        </DialogButtons>
      </div>
    </div>
  );
}
