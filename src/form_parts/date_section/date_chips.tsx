/*
 * Small buttons that show one date or time and let it be picked anew. The day, date and time
 * buttons build on the same plain one: each turns its value into text and, on a click, opens a
 * picker anchored at the clicked button. They keep no value themselves: a pick goes to the
 * parent's handler, and the button shows it once the parent passes it back.
 */
import { deviceKey } from '../../app_state/device_services.ts';
import { ClockTime } from '../../base/time/clock_time.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { type PickedDate, toPickedDate } from '../../calendar_core/lunar/picked_date.ts';
import {
  showDatePickerForStyle,
  showSheetDatePicker,
} from '../../month_grid/pickers/show_date_picker_for_style.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { showTimeDialPicker } from '../../ui_common/pickers/times/show_time_dial_picker.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import styles from './date_chips.module.css';
import { sheetDateText } from './sheet_date_text.ts';

interface ChipProps {
  readonly text: string;
  /** A name that is read out before the text. */
  readonly name?: string;
  readonly isSoft?: boolean;
  readonly onClick: (anchor: Anchor) => void;
}

/** A small button that shows a value and opens its picker. */
export function Chip({ text, name, isSoft = false, onClick }: ChipProps) {
  return (
    <button
      type="button"
      aria-label={name && `${name}：${text}`}
      className={`${styles.chip} ${isSoft ? styles.soft : ''}`}
      onClick={event => onClick(event.currentTarget)}
    >
      {text}
    </button>
  );
}

interface DayChipProps {
  readonly name: string;
  readonly day: DateTime;
  /** What stands between year, month and day. */
  readonly separator?: string;
  readonly onChange: (day: DateTime) => void;
}

/** A button that shows a day in numbers. */
export function DayChip({ name, day, separator = '-', onChange }: DayChipProps) {
  const presenter = useService(presenterKey);

  async function pick(anchor: Anchor) {
    const picked = await showDatePickerForStyle(presenter, day, anchor);
    // Without a pick the handler is not called, so the day stays as it was.
    if (picked) onChange(picked);
  }

  // The date key has hyphens between its parts, so a separator of '/' turns 2027-01-04 into
  // 2027/01/04.
  return <Chip name={name} text={day.formatDateKey().replaceAll('-', separator)} onClick={pick} />;
}

interface DateChipProps {
  readonly name: string;
  readonly value: DateTime;
  readonly isLunar: boolean;
  readonly onChange: (date: PickedDate) => void;
}

/**
 * Unlike DayChip it hands on the PickedDate itself, which still says whether the day was picked in
 * the lunar calendar; a plain DateTime could not tell.
 */
export function DateChip({ name, value, isLunar, onChange }: DateChipProps) {
  const presenter = useService(presenterKey);
  const { year: currentYear } = useService(deviceKey).clock.today;

  async function pick(anchor: Anchor) {
    const picked = await showSheetDatePicker(presenter, toPickedDate(value, isLunar), anchor);
    if (picked) onChange(picked);
  }

  return <Chip name={name} text={sheetDateText(value, { currentYear, isLunar })} onClick={pick} />;
}

interface TimeChipProps {
  readonly name: string;
  readonly value: DateTime;
  readonly onChange: (time: ClockTime) => void;
}

export function TimeChip({ name, value, onChange }: TimeChipProps) {
  const presenter = useService(presenterKey);
  // Date and seconds are dropped here. The parent puts the picked time on a day, as setStartTime
  // does.
  const time = new ClockTime(value.hour, value.minute);

  async function pick(anchor: Anchor) {
    const picked = await showTimeDialPicker(presenter, time, anchor);
    if (picked) onChange(picked);
  }

  return <Chip name={name} text={String(time)} onClick={pick} />;
}
