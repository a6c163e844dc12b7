/*
 * Shows a date as a button which opens a date picker and reports the chosen day through
 * `onChange`. Whichever picker opens, its answer is brought into one picked form, turned into a
 * solar date and checked against the range of the calculator before the parent hears of it. The
 * field keeps no date of its own, so a refused or cancelled choice leaves the shown one as it was.
 */
import ExpandMoreRounded from '@mui/icons-material/ExpandMoreRounded';
import { useContext } from 'react';
import type { DateTime } from '../../../base/time/date_time.ts';
import { toPickedDate, toSolarDate } from '../../../calendar_core/lunar/picked_date.ts';
import {
  showDatePickerForStyle,
  showSheetDatePicker,
} from '../../../month_grid/pickers/show_date_picker_for_style.tsx';
import { presenterKey } from '../../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../../ui_common/feedback/toast_center.ts';
import { ServicesContext } from '../../../ui_common/state/services_context.tsx';
import { isInCalcRange, lunarOfCalcDate } from '../calc_dates.ts';
import { LabelledControl } from './calc_cards.tsx';
import styles from './calc_field.module.css';

interface CalcDateFieldProps {
  /** The name of the field for screen readers. */
  readonly label: string;
  readonly value: DateTime;
  readonly onChange: (date: DateTime) => void;
  /** Whether the field shows the lunar date, and its picker begins with that. */
  readonly showLunar?: boolean;
  /** Whether lunar dates can be picked, too. */
  readonly allowLunar?: boolean;
}

export function CalcDateField(props: CalcDateFieldProps) {
  const { label, value, onChange, showLunar = false, allowLunar = false } = props;
  const services = useContext(ServicesContext);
  // Can be missing for a day. The text then falls back to the solar date, and the picker to the
  // one without lunar dates, whatever the props ask for.
  const lunar = lunarOfCalcDate(value);
  const text = showLunar && lunar ? `${lunar.year}年 ${lunar.monthDayText}` : value.formatDateKey();

  async function pick(field: HTMLElement) {
    const presenter = services.get(presenterKey);
    // The sheet already answers with a picked date, whereas the other picker answers with a
    // `DateTime`, which `toPicked` converts.
    const picked =
      allowLunar && lunar
        ? await showSheetDatePicker(presenter, toPickedDate(value, showLunar), field)
        : toPicked(await showDatePickerForStyle(presenter, value, field));
    // The user may close the picker without a choice, or the field may leave the page while the
    // picker is open. Neither may change the date or show a toast.
    if (!picked || !field.isConnected) return;
    const date = toSolarDate(picked);
    // A choice without a solar date is refused with the same toast as one out of range.
    if (date && isInCalcRange(date)) onChange(date);
    else services.get(toastCenterKey).showToast('请选择 1900—2100 年内的日期');
  }

  return (
    <button
      type="button"
      className={styles.field}
      aria-label={`${label} ${text}`}
      aria-haspopup="dialog"
      title="选择日期"
      onClick={event => pick(event.currentTarget)}
    >
      {text}
      <ExpandMoreRounded />
    </button>
  );
}

/** A date field below its caption, for solar and lunar dates. */
export function CaptionedDateField(props: Pick<CalcDateFieldProps, 'label' | 'value' | 'onChange'>) {
  return (
    <LabelledControl label={props.label}>
      <CalcDateField {...props} allowLunar />
    </LabelledControl>
  );
}

/**
 * Lets the null of a cancelled picker through, so that `pick` can tell it from a date.
 */
function toPicked(date: DateTime | null) {
  return date && toPickedDate(date);
}
