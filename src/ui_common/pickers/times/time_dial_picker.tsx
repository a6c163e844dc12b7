import Button from '@mui/material/Button';
import { type KeyboardEvent, useLayoutEffect, useRef } from 'react';
import type { ClockTime } from '../../../base/time/clock_time.ts';
import { DialogButtons } from '../../dialogs/dialog_buttons.tsx';
import type { Close } from '../../dialogs/presenter.ts';
import { useTouchScreen } from '../../segments/use_touch_screen.tsx';
import { useViewState } from '../../state/use_view_state.tsx';
import { TimeDial } from './time_dial.tsx';
import styles from './time_dial_picker.module.css';
import { TimeDialPickerState, type TimePart } from './time_dial_picker.ts';

interface TimeDialPickerProps {
  readonly initialTime: ClockTime;
  readonly close: Close<ClockTime>;
}

/** A time of day, typed or pointed at. Shown by `showTimeDialPicker`. */
export function TimeDialPicker({ initialTime, close }: TimeDialPickerProps) {
  const dial = useViewState(TimeDialPickerState, { initialTime });
  return (
    <form
      className={styles.picker}
      onSubmit={event => {
        event.preventDefault();
        close(dial.value);
      }}
    >
      <div className={styles.time}>
        <TimeField dial={dial} part="hour" label="小时" />
        <span aria-hidden>:</span>
        <TimeField dial={dial} part="minute" label="分钟" />
      </div>
      <TimeDial dial={dial} />
      <DialogButtons>
        <Button onClick={() => close(null)}>取消</Button>
        <Button type="submit" variant="contained">
          确定
        </Button>
      </DialogButtons>
    </form>
  );
}

interface TimeFieldProps {
  readonly dial: TimeDialPickerState;
  readonly part: TimePart;
  readonly label: string;
}

const steps: Readonly<Record<string, 1 | -1>> = { ArrowUp: 1, ArrowDown: -1 };

function TimeField({ dial, part, label }: TimeFieldProps) {
  const isTouch = useTouchScreen();
  const field = useRef<HTMLInputElement>(null);
  const isCurrent = dial.part === part;
  const { focusMoves, typed } = dial;

  // biome-ignore lint/correctness/useExhaustiveDependencies: the field is taken only when the count has risen.
  useLayoutEffect(() => {
    if (!isCurrent || focusMoves === 0) return;
    field.current?.focus();
    // The next digit begins a new number, or goes on with this one.
    field.current?.setSelectionRange(typed?.length ?? 0, 2);
  }, [focusMoves]);

  function press(event: KeyboardEvent): void {
    const step = steps[event.key];
    if (step === undefined) return;
    event.preventDefault();
    dial.step(part, step);
  }

  return (
    <input
      ref={field}
      role="spinbutton"
      aria-label={label}
      aria-valuenow={dial.numberOf(part)}
      className={isCurrent ? styles.current : undefined}
      value={dial.textOf(part)}
      // biome-ignore lint/a11y/noAutofocus: whoever has a keyboard types at once.
      autoFocus={part === 'hour' && !isTouch}
      autoComplete="off"
      // The first touch turns the dial to this field, only the second one brings up the keyboard.
      inputMode={isCurrent ? 'numeric' : 'none'}
      onFocus={event => {
        dial.choosePart(part);
        if (dial.typed === null) event.currentTarget.select();
      }}
      // A press puts the caret between the digits, where the next one would not begin a new number.
      onSelect={event => {
        const { selectionStart, selectionEnd } = event.currentTarget;
        if (dial.typed === null && selectionStart === selectionEnd) event.currentTarget.select();
      }}
      onBlur={() => isCurrent && dial.hold(null)}
      onKeyDown={press}
      onChange={event => {
        const { value } = event.currentTarget;
        const isComposing = 'isComposing' in event.nativeEvent && event.nativeEvent.isComposing === true;
        if (isComposing) dial.hold(value);
        else dial.type(part, value);
      }}
      onCompositionEnd={event => dial.type(part, event.currentTarget.value)}
    />
  );
}
