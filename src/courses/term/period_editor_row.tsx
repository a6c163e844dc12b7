/*
 * Draws one period of the term form: its name, its times or a button that gives it some, and a
 * button that removes it. The row holds no state of its own: what is typed or picked goes to the
 * `TermEditor`, and the changed period comes back through the props. Keyboard handling relies on
 * the rows being neighbouring `li` elements, which the list around them provides.
 */
import AccessTimeRounded from '@mui/icons-material/AccessTimeRounded';
import CloseRounded from '@mui/icons-material/CloseRounded';
import EditOutlined from '@mui/icons-material/EditOutlined';
import Button from '@mui/material/Button';
import { type KeyboardEvent, memo } from 'react';
import { ClockTime, parseClockMinutes } from '../../base/time/clock_time.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { Hint } from '../../ui_common/hints/hint.tsx';
import { isEnter } from '../../ui_common/keyboard/enter_key.ts';
import { showHourMinuteWheelSheet } from '../../ui_common/pickers/times/hour_minute_wheel_sheet.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import type { PeriodTime } from '../data/timetable.ts';
import styles from './period_editor_row.module.css';
import type { TermEditor } from './term_editor.ts';

interface PeriodEditorRowProps {
  readonly editor: TermEditor;
  /**
   * The memo compares this by identity. A changed period must therefore arrive as a new object, or
   * the row goes on showing the old one.
   */
  readonly period: PeriodTime;
  /** The place of the period in the day, from 1. */
  readonly number: number;
  /**
   * The switch for the whole term. When it is off, the row hides the times even of a period that
   * has some.
   */
  readonly hasPeriodTimes: boolean;
  /** Whether it is the only period, which cannot be removed. */
  readonly isOnly: boolean;
}

/** One period in the form. It is drawn only when it changes: a key in one name leaves the others alone. */
export const PeriodEditorRow = memo(function PeriodEditorRow(props: PeriodEditorRowProps) {
  const { editor, period, number, hasPeriodTimes, isOnly } = props;

  // Moves the focus first and removes the period afterwards: once the row is gone, its button can
  // no longer lead to a neighbour, and the focus would be lost with it.
  function remove(button: HTMLElement): void {
    // The focus goes to the next button, so that several periods can be removed one after the other by keyboard.
    const row = button.closest('li');
    // The last row has none after it, so the focus goes back to the one before.
    const next = row?.nextElementSibling ?? row?.previousElementSibling;
    next?.querySelector<HTMLElement>(`.${styles.remove}`)?.focus();
    editor.removePeriod(period);
  }

  return (
    <div className={styles.row}>
      <label className={styles.name}>
        <input
          aria-label={`第 ${number} 节名称，可编辑`}
          placeholder="节次名称"
          autoComplete="off"
          enterKeyHint="next"
          value={period.name}
          onChange={event => editor.renamePeriod(period, event.target.value)}
          onKeyDown={leadToNextName}
        />
        <EditOutlined />
      </label>
      {hasPeriodTimes && period.hasTimes && <PeriodTimeRange {...props} />}
      {hasPeriodTimes && !period.hasTimes && (
        <Button className={styles.untimed ?? ''} onClick={() => editor.givePeriodTimes(period)}>
          设置时间
        </Button>
      )}
      <CvAppBarActionButton
        className={styles.remove}
        icon={<CloseRounded />}
        iconSize={18}
        size={44}
        tooltip={`删除第 ${number} 节`}
        disabled={isOnly}
        onClick={event => remove(event.currentTarget)}
      />
    </div>
  );
});

/** Leads with Enter to the next name, so that a list of names is typed without the mouse. */
function leadToNextName(event: KeyboardEvent<HTMLInputElement>): void {
  // Other keys must pass untouched, since the default is prevented below.
  if (!isEnter(event)) return;
  event.preventDefault();
  const field = event.currentTarget;
  // The break is drawn inside the `li` of the period before it, so the next sibling is the next
  // period, and the first input in it is its name.
  const next = field.closest('li')?.nextElementSibling?.querySelector('input');
  // Selecting the whole name lets typing replace it. After the last name the field is left
  // instead.
  if (next) next.select();
  else field.blur();
}

function PeriodTimeRange({ editor, period, number }: PeriodEditorRowProps) {
  const presenter = useService(presenterKey);
  const { start, end } = period;
  // 08:00 to 08:45 gives 525 - 480 = 45. An end before the start gives a negative length, which is
  // shown as 0 below.
  const length = (parseClockMinutes(end) ?? 0) - (parseClockMinutes(start) ?? 0);

  // Opens the wheels at the present time, split into hour and minute: 08:25 is 505 minutes, so 8
  // and 25. A time that can't be parsed opens them at midnight.
  async function pick(time: string): Promise<ClockTime | null> {
    const minutes = parseClockMinutes(time) ?? 0;
    return showHourMinuteWheelSheet(presenter, new ClockTime(Math.floor(minutes / 60), minutes % 60));
  }

  async function pickStart(): Promise<void> {
    const time = await pick(start);
    // Null means that no time was chosen, and the period stays as it was.
    if (time) editor.setPeriodStart(period, time);
  }

  async function pickEnd(): Promise<void> {
    const time = await pick(end);
    if (time) editor.setPeriodEnd(period, time);
  }

  return (
    <div className={styles.times}>
      <span className={styles.range}>
        <AccessTimeRounded />
        <PeriodTimeChip label={`第 ${number} 节开始时间 ${start}`} time={start} onClick={pickStart} />
        –
        <PeriodTimeChip label={`第 ${number} 节结束时间 ${end}`} time={end} onClick={pickEnd} />
      </span>
      <span>{Math.max(0, length)} 分钟</span>
    </div>
  );
}

interface PeriodTimeChipProps {
  readonly label: string;
  readonly time: string;
  readonly onClick: () => void;
}

function PeriodTimeChip({ label, time, onClick }: PeriodTimeChipProps) {
  return (
    <Hint title={label}>
      <button type="button" className={styles.time} onClick={onClick}>
        {time}
      </button>
    </Hint>
  );
}
