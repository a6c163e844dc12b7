/*
 * Draws the title row of a month picker: two arrows that step one month and a button between them
 * that asks for any month. The row keeps no month of its own. The index comes in as a prop and
 * each change goes out through `onChange`, so the title moves when the parent passes the new index
 * back. Indexes serve for the steps and their limits, while dates serve for the label and the
 * panel.
 */
import ArrowDropDownRounded from '@mui/icons-material/ArrowDropDownRounded';
import ChevronLeftRounded from '@mui/icons-material/ChevronLeftRounded';
import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import ButtonBase from '@mui/material/ButtonBase';
import type { MouseEvent } from 'react';
import { monthText } from '../../calendar_core/days/date_texts.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { firstOfMonthSince1900, monthCount, monthIndexSince1900 } from '../month_geometry.ts';
import styles from './month_calendar_date_picker.module.css';
import { showYearMonthPanel } from './show_year_month_panel.tsx';

interface PickerMonthTitleProps {
  /** The number of the month that is shown, counted since January 1900. */
  readonly value: number;
  readonly onChange: (index: number) => void;
}

/** The title over the months of a picker, which leads to the others. */
export function PickerMonthTitle({ value, onChange }: PickerMonthTitleProps) {
  const presenter = useService(presenterKey);
  const month = firstOfMonthSince1900(value);

  // The button is taken out of the event before the `await`, since `currentTarget` holds good
  // during the dispatch alone. It is also what the panel is placed under.
  async function pickMonth({ currentTarget }: MouseEvent<HTMLElement>): Promise<void> {
    const picked = await showYearMonthPanel(presenter, month, currentTarget);
    // Null means that the user turned away, and the month stays as it is.
    if (picked) onChange(monthIndexSince1900(picked));
  }

  return (
    <div className={styles.month}>
      <CvAppBarActionButton
        icon={<ChevronLeftRounded />}
        tooltip="上个月"
        size={44}
        onClick={value > 0 ? () => onChange(value - 1) : undefined}
      />
      <ButtonBase
        className={styles.title}
        aria-label={`${monthText(month)}，选择年月`}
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
        onClick={value < monthCount - 1 ? () => onChange(value + 1) : undefined}
      />
    </div>
  );
}
