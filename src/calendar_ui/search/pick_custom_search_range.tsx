/*
 * Asks for a range of days in one of two ways and answers with a promise for it, or for null when
 * none was chosen. A compact layout hands the whole task to the month picker. Otherwise a sheet
 * opens with two date fields that work on a draft, and the draft leaves the dialog only through
 * the confirming button.
 */
import CalendarTodayRounded from '@mui/icons-material/CalendarTodayRounded';
import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import Button from '@mui/material/Button';
import { useState } from 'react';
import { DateTime } from '../../base/time/date_time.ts';
import { dottedDateText } from '../../calendar_core/days/date_texts.ts';
import type { DateRange } from '../../month_grid/pickers/date_range_picker.ts';
import { DayButton } from '../../month_grid/pickers/day_button.tsx';
import { pickDateRange } from '../../month_grid/pickers/pick_date_range.tsx';
import { DialogButtons } from '../../ui_common/dialogs/dialog_buttons.tsx';
import type { Close, Presenter } from '../../ui_common/dialogs/presenter.ts';
import styles from './pick_custom_search_range.module.css';
import { searchRangeText, withEnd, withStart } from './search_range.ts';

/** Lets the user pick a range of days: on a phone in a month, elsewhere first and last day one by one. */
export function pickCustomSearchRange(
  presenter: Presenter,
  initialRange: DateRange,
  isCompact: boolean,
): Promise<DateRange | null> {
  // The month picker runs from 1 January 1900 to 31 December 2100, both given as wall dates.
  if (isCompact) {
    return pickDateRange(presenter, {
      title: '选择搜索日期',
      initialRange,
      firstDay: DateTime.wall(1900, 1, 1),
      lastDay: DateTime.wall(2100, 12, 31),
    });
  }
  return presenter.showAdaptiveFormSheet<DateRange>(
    '自定义日期范围',
    close => <CustomRangeDialog initialRange={initialRange} close={close} />,
    { maxWidth: 400 },
  );
}

interface CustomRangeDialogProps {
  readonly initialRange: DateRange;
  /**
   * Called with the draft on 确定 and with null on 取消, which is how the caller tells a choice from
   * none.
   */
  readonly close: Close<DateRange>;
}

function CustomRangeDialog({ initialRange, close }: CustomRangeDialogProps) {
  // The initial range only seeds the draft. React ignores a later value of the prop, and
  // cancelling leaves the caller's range as it was.
  const [range, setRange] = useState(initialRange);
  // Both fields change the draft through an updater function, so that each change builds on the
  // newest range, not on the one of this render. The preview is a polite live region: screen
  // readers announce the new range after a change without interrupting.
  return (
    <>
      <p className={styles.hint}>分别设置开始日期和结束日期</p>
      <SearchDateField
        label="开始日期"
        date={range.start}
        onChange={day => setRange(current => withStart(current, day))}
      />
      <SearchDateField
        label="结束日期"
        date={range.end}
        onChange={day => setRange(current => withEnd(current, day))}
      />
      <p className={styles.preview} aria-live="polite">
        {searchRangeText(range)}
      </p>
      <DialogButtons>
        <Button onClick={() => close(null)}>取消</Button>
        <Button variant="contained" onClick={() => close(range)}>
          确定
        </Button>
      </DialogButtons>
    </>
  );
}

interface SearchDateFieldProps {
  readonly label: string;
  readonly date: DateTime;
  readonly onChange: (day: DateTime) => void;
}

/**
 * Holds no date of its own. It shows the one from the props, so a picked day appears only after
 * the dialog has put it into its range.
 */
function SearchDateField({ label, date, onChange }: SearchDateFieldProps) {
  return (
    <DayButton className={styles.field} day={date} onChange={onChange}>
      <span className={styles.icon}>
        <CalendarTodayRounded />
      </span>
      <span className={styles.label}>{label}</span>
      {dottedDateText(date)}
      <ChevronRightRounded />
    </DayButton>
  );
}
