/*
 * Pairs a text field with two step buttons. The caller holds the number; only unfinished text is
 * kept here, and it is dropped when the field is left or Enter is pressed.
 */
import AddRounded from '@mui/icons-material/AddRounded';
import RemoveRounded from '@mui/icons-material/RemoveRounded';
import { useState } from 'react';
import { isEnter } from '../../ui_common/keyboard/enter_key.ts';
import { digitsOf, typedDigits } from '../typed_digits.ts';
import styles from './repeat_number_stepper.module.css';
import { steppedNumber } from './repeat_number_stepper.ts';

interface RepeatNumberStepperProps {
  /** The name of the field, which is read out. */
  readonly label: string;
  readonly value: number;
  readonly most: number;
  readonly onChange: (value: number) => void;
}

/** A field for a number from 1 on, to be typed or stepped. */
export function RepeatNumberStepper({ label, value, most, onChange }: RepeatNumberStepperProps) {
  // Null means that nobody is typing and `value` is shown. An empty string is kept apart from
  // that, so the field can be emptied before a new number is typed.
  const [typed, setTyped] = useState<string | null>(null);

  // With `most` at 999, typing 1200 reports 999 while the field still reads 1200. Emptied text
  // reports nothing, so the old value holds until `commit` turns it into 1.
  function type(text: string) {
    setTyped(text);
    // Told at once, since Ctrl+Enter saves a form before the field is left.
    if (digitsOf(text)) onChange(steppedNumber(text, most));
  }

  // `typed` still holds the text here, as `setTyped` takes effect with the next render. Leaving
  // the field after Enter finds null and reports nothing.
  function commit() {
    setTyped(null);
    const number = typed === null ? value : steppedNumber(typed, most);
    if (number !== value) onChange(number);
  }

  return (
    <span className={styles.stepper}>
      <button
        type="button"
        aria-label={`${label}：减少`}
        disabled={value <= 1}
        onClick={() => onChange(Math.max(value - 1, 1))}
      >
        <RemoveRounded />
      </button>
      <input
        aria-label={label}
        inputMode="numeric"
        autoComplete="off"
        value={typed ?? value}
        onFocus={event => event.currentTarget.select()}
        onChange={event => type(typedDigits(event))}
        onCompositionEnd={event => type(digitsOf(event.currentTarget.value))}
        onBlur={commit}
        onKeyDown={event => {
          if (isEnter(event)) commit();
        }}
      />
      <button
        type="button"
        aria-label={`${label}：增加`}
        disabled={value >= most}
        onClick={() => onChange(Math.min(Math.max(value + 1, 1), most))}
      >
        <AddRounded />
      </button>
    </span>
  );
}
