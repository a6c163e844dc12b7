/*
 * Shows the double hours of a day in a row, each with its two characters and its luck, and marks
 * the present one. Hours, times and the marked index are matched by position alone.
 */
import type { AlmanacHour } from '../../calendar_core/almanac/day_almanac.ts';
import { Spoken } from '../../ui_common/cards/spoken.tsx';
import styles from './almanac_look.module.css';

interface DoubleHourRowProps {
  readonly hours: readonly AlmanacHour[];
  /** The index of the present hour, from 0. */
  readonly current: number | null;
}

/**
 * Must stay in the order of `hours`. The first entry spans midnight, which is why both 23:30 and
 * 0:30 belong to index 0.
 */
const times = [
  '23–1',
  '1–3',
  '3–5',
  '5–7',
  '7–9',
  '9–11',
  '11–13',
  '13–15',
  '15–17',
  '17–19',
  '19–21',
  '21–23',
];

/** The twelve hours of a day, and whether they bring luck. */
export function DoubleHourRow({ hours, current }: DoubleHourRowProps) {
  return (
    <div className={styles.hours}>
      <span className={styles.hoursTitle} aria-hidden>
        时辰
        <br />
        宜忌
      </span>
      <ul aria-label="时辰宜忌">
        {hours.map(({ ganzhi, luck }, index) => {
          // Splits the text into its first two characters. The second differs for each of the
          // twelve hours, so it can serve as the key.
          const [stem, branch] = String(ganzhi);
          return (
            <li
              key={branch}
              aria-current={index === current ? 'time' : undefined}
              className={index === current ? styles.current : undefined}
            >
              <Spoken as={`${stem}${branch}时，${times[index]}点，${luck}`}>
                <span>{stem}</span>
                <span>{branch}</span>
                <span className={luck === '吉' ? styles.lucky : styles.luck}>{luck}</span>
              </Spoken>
            </li>
          );
        })}
      </ul>
    </div>
  );
}
