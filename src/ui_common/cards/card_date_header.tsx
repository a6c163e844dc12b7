/*
 * Draws the month and day beside the weekday and lunar day, followed by what the owner passes as
 * trailing. The visible text leaves out the year, which is given in the text handed to Spoken.
 */
import type { ReactNode } from 'react';
import type { DateTime } from '../../base/time/date_time.ts';
import { monthDayText } from '../../calendar_core/days/date_texts.ts';
import styles from './card_date_header.module.css';
import { weekdayAndLunarDay } from './day_texts.ts';
import { Spoken } from './spoken.tsx';

interface CardDateHeaderProps {
  readonly date: DateTime;
  readonly trailing: ReactNode;
}

/** The date at the top of a card, on one line where there is room. */
export function CardDateHeader({ date, trailing }: CardDateHeaderProps) {
  const monthAndDay = monthDayText(date);
  // Shared by the visible and the spoken text. It is the weekday alone where the lunar calendar
  // does not reach.
  const details = weekdayAndLunarDay(date);
  return (
    <div className={styles.header}>
      <div className={styles.texts}>
        <Spoken as={`${date.year}年${monthAndDay}，${details}`}>
          <span className={styles.date}>{monthAndDay}</span>
          <span className={styles.details}>{details}</span>
        </Spoken>
      </div>
      {trailing}
    </div>
  );
}
