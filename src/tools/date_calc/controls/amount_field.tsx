/*
 * Shows a text field for a whole number and leaves the text itself to the parent: typing, the end
 * of a composition and the arrow keys each report a new text through `onChange`. Typed text is
 * reduced to its digits first. Arrow steps start from the digits of the current `value` and stay
 * between 0 and `mostShiftAmount`.
 */
import type { KeyboardEvent } from 'react';
import { digitsOf, typedDigits } from '../../../form_parts/typed_digits.ts';
import { Hint } from '../../../ui_common/hints/hint.tsx';
import { isEnter } from '../../../ui_common/keyboard/enter_key.ts';
import { mostShiftAmount } from '../shift_date.ts';
import styles from './calc_field.module.css';

interface AmountFieldProps {
  /** The name of the field for screen readers. */
  readonly label: string;
  /** The text as it was typed. */
  readonly value: string;
  readonly onChange: (value: string) => void;
}

/** A field for a number, which is typed or changed with the arrow keys. */
export function AmountField({ label, value, onChange }: AmountFieldProps) {
  function pressed(event: KeyboardEvent<HTMLInputElement>) {
    // Enter ends the editing by taking the focus away. It has no direction below, so the handler
    // then returns.
    if (isEnter(event)) event.currentTarget.blur();
    const direction = { ArrowUp: 1, ArrowDown: -1 }[event.key];
    // During a composition the arrow keys belong to the input method, which uses them to move
    // among its candidates.
    if (direction === undefined || event.nativeEvent.isComposing) return;
    // Otherwise the caret would jump to the start or end of the text.
    event.preventDefault();
    // From 5, Shift with ArrowDown gives 5 - 10 = -5, which the next line raises to 0.
    const stepped = Number(digitsOf(value)) + direction * (event.shiftKey ? 10 : 1);
    onChange(String(Math.min(Math.max(stepped, 0), mostShiftAmount)));
  }

  return (
    <Hint title="↑↓ 调整，按住 Shift 每次调整 10" describeChild isForMouseOnly>
      <input
        className={styles.field}
        aria-label={label}
        inputMode="numeric"
        enterKeyHint="done"
        autoComplete="off"
        maxLength={String(mostShiftAmount).length}
        placeholder="0"
        value={value}
        onChange={event => onChange(typedDigits(event))}
        onCompositionEnd={event => onChange(digitsOf(event.currentTarget.value))}
        onKeyDown={pressed}
      />
    </Hint>
  );
}
