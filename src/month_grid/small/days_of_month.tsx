import { type KeyboardEvent, type ReactNode, type RefObject, useLayoutEffect, useRef } from 'react';
import type { DateTime } from '../../base/time/date_time.ts';
import { monthText } from '../../calendar_core/days/date_texts.ts';
import { dayAfterKey } from '../day_keys.ts';
import { firstOfMonthSince1900, monthGeometry, monthIndexSince1900 } from '../month_geometry.ts';
import styles from './days_of_month.module.css';

export interface DaysOfMonthProps {
  /** The number of the month that is shown, counted since January 1900. */
  readonly index: number;
  readonly selected: DateTime;
  /** Called with the chosen day. It may lie in another month, which then has to be shown. */
  readonly onSelect: (day: DateTime) => void;
  readonly today: DateTime;
  readonly weekStart: number;
  /** What a screen reader says of a day. */
  readonly nameOf: (day: DateTime) => string;
  /** Draws what fills the button of a day; without anything its place stays empty. */
  readonly drawDay: (day: DateTime, isInMonth: boolean) => ReactNode;
  /** How many weeks each month shows, in place of those that it needs. */
  readonly weekCount?: number;
}

/** The days of a month, which look as their owner draws them. Their rows are as high as `--row-height` says. */
export function DaysOfMonth(props: DaysOfMonthProps) {
  const { index, selected, onSelect, today, weekStart, nameOf, drawDay } = props;
  const month = firstOfMonthSince1900(index);
  const { firstDay, rowCount } = monthGeometry(month, weekStart);
  const { weekCount = rowCount } = props;
  const tabStop = monthIndexSince1900(selected) === index ? selected : month;
  return (
    // biome-ignore lint/a11y/useSemanticElements: these are no fields of a form.
    <div role="group" aria-label={monthText(month)} className={styles.days}>
      {Array.from({ length: weekCount * 7 }, (_, place) => {
        const day = firstDay.addDays(place);
        const face = drawDay(day, day.month === month.month);
        if (!face) return <span key={day.epochDay} />;
        return (
          <button
            key={day.epochDay}
            type="button"
            data-day={day.epochDay}
            tabIndex={day.isSameDay(tabStop) ? 0 : -1}
            aria-label={nameOf(day)}
            aria-pressed={day.isSameDay(selected)}
            aria-current={day.isSameDay(today) ? 'date' : undefined}
            onClick={() => onSelect(day)}
          >
            {face}
          </button>
        );
      })}
    </div>
  );
}

type KeyProps = Pick<DaysOfMonthProps, 'selected' | 'weekStart' | 'onSelect'>;

/** Gives the `onKeyDown` of what holds the days: keys lead from day to day, also into another month. */
export function useDayKeys(
  months: RefObject<HTMLElement | null>,
  { selected, weekStart, onSelect }: KeyProps,
): (event: KeyboardEvent) => void {
  const hasMovedByKey = useRef(false);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the focus follows the keys to another day.
  useLayoutEffect(() => {
    if (!hasMovedByKey.current) return;
    hasMovedByKey.current = false;
    months.current
      ?.querySelector<HTMLElement>('div:not([inert]) > * > [tabindex="0"]')
      ?.focus({ preventScroll: true });
  }, [selected.epochDay]);

  return event => {
    const day = dayAfterKey(selected, event, weekStart);
    if (!day) return;
    event.preventDefault();
    hasMovedByKey.current = true;
    onSelect(day);
  };
}
