/*
 * Shows a time as flipping cards with the date below. FlipClock splits the time into padded
 * numbers, Unit lays each out on one card or two, and FlipDigit notices a changed text and turns.
 * The whole is hidden from screen readers, so the parent has to supply a label.
 */
import { Fragment } from 'react';
import type { DateTime } from '../../base/time/date_time.ts';
import { formatMonthDayWeekday, twoDigits } from './clock_texts.ts';
import styles from './flip_clock.module.css';
import { FlipDigit } from './flip_digit.tsx';

interface FlipStyle {
  /** Whether one card holds both digits of a number, not each digit its own. */
  readonly hasWholeCards: boolean;
  readonly isAnimated: boolean;
}

interface FlipClockProps extends FlipStyle {
  readonly time: DateTime;
  readonly showsSeconds: boolean;
}

export function FlipClock({ time, showsSeconds, ...style }: FlipClockProps) {
  const { hour, minute, second } = time;
  // Spreading false adds nothing, so the seconds vanish when they are off. The names serve as
  // keys, which keeps each card mounted from tick to tick; a new card would have no earlier text
  // to turn from.
  const units = Object.entries({ hour, minute, ...(showsSeconds && { second }) });
  return (
    <div className={styles.room} aria-hidden>
      <div className={`${styles.clock} ${showsSeconds ? styles.wide : ''}`}>
        <div className={styles.units}>
          {units.map(([unit, value], place) => (
            <Fragment key={unit}>
              {place > 0 && <span className={styles.colon}>:</span>}
              <Unit text={twoDigits(value)} {...style} />
            </Fragment>
          ))}
        </div>
        <div className={styles.date}>{formatMonthDayWeekday(time)}</div>
      </div>
    </div>
  );
}

function Unit({ text, hasWholeCards, isAnimated }: FlipStyle & { readonly text: string }) {
  if (hasWholeCards) {
    return (
      <span className={`${styles.unit} ${styles.wholeCard}`}>
        <FlipDigit text={text} isAnimated={isAnimated} />
      </span>
    );
  }
  // Each digit turns by itself: from 10 to 11 only the second card flips, from 09 to 10 both do.
  return (
    <span className={`${styles.unit} ${styles.panel}`}>
      <FlipDigit text={text.slice(0, 1)} isAnimated={isAnimated} />
      <FlipDigit text={text.slice(1)} isAnimated={isAnimated} />
    </span>
  );
}
