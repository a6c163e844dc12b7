/*
 * Draws a month, or three weeks of it, as a grid of pressable days under a row of weekday labels.
 * `MonthDays` turns the grid's first day into a run of consecutive `epochDay` numbers, asks the
 * calendar for the info of each, and draws them with `DayFace` and `dayClass`. Each drawn day
 * passes its number as `data-day`, which `moveFocus` reads back to find where the focus is and
 * where it should go. The calendar and the settings are read through hooks, so a change in them
 * redraws the grid.
 */
import type { CSSProperties, KeyboardEvent, ReactNode } from 'react';
import { DateTime } from '../../../../base/time/date_time.ts';
import { weekdayHeaderLabels } from '../../../../calendar_core/days/weeks.ts';
import type { DayLunarInfo } from '../../../../calendar_core/festivals/day_labels.ts';
import { dayAfterKey } from '../../../../month_grid/day_keys.ts';
import { dayName } from '../../../../month_grid/day_name.ts';
import { monthGeometry } from '../../../../month_grid/month_geometry.ts';
import { DayBadge } from './day_badge.tsx';
import styles from './month_days.module.css';
import { Press } from './press.tsx';
import { useDayInfo, useMarksRoundDays, useShowsOtherMonths, useWeekStart } from './use_calendar.tsx';

interface MonthDaysProps {
  /** Today, as `epochDay`. */
  readonly today: number;
  /** Any day of the month to show. If missing, the month of today. */
  readonly month?: DateTime;
  /**
   * 'numbers' leaves out the labels and badges. 'compact' and 'full' draw the same elements and
   * differ only in their class.
   */
  readonly look?: 'full' | 'compact' | 'numbers';
  /** Whether to show only the week of today and those beside it. */
  readonly isThreeWeeks?: boolean;
}

/** A month with what the calendar says of its days. */
export function MonthDays({ today, month, look = 'full', isThreeWeeks = false }: MonthDaysProps) {
  const infoOf = useDayInfo();
  const weekStart = useWeekStart();
  const isRound = useMarksRoundDays();
  const showsOtherMonths = useShowsOtherMonths();
  const shownMonth = month ?? DateTime.ofEpochDay(today);
  const { firstDay, rowCount } = monthGeometry(shownMonth, weekStart);
  // The difference is the place of today in the grid, counted from 0 at the first cell, which may
  // belong to the month before.
  const firstRow = isThreeWeeks ? firstOfThreeWeeks(today - firstDay.epochDay, rowCount) : 0;
  // Whole weeks only, so that each column keeps its weekday. With `firstRow` 1 and three weeks,
  // these are the 21 days that start 7 after `firstDay`.
  const days = Array.from(
    { length: 7 * (isThreeWeeks ? 3 : rowCount) },
    (_, place) => firstDay.epochDay + 7 * firstRow + place,
  );
  const infos = days.map(infoOf);
  const isInMonth = ({ date }: DayLunarInfo) => date.month === shownMonth.month;
  const tabStop = infos.find(info => info.date.epochDay === today) ?? infos.find(isInMonth);
  return (
    <div className={`${styles.month} ${styles[look]}`}>
      <WeekdayLabels weekStart={weekStart} />
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the keys are those of the days in it. */}
      <div
        className={isRound ? styles.days : `${styles.days} ${styles.square}`}
        onKeyDown={event => moveFocus(event, weekStart)}
      >
        {infos.map(info => {
          const { date } = info;
          // An empty cell holds the place of a hidden day; without it the days after it would
          // slide into the wrong columns.
          if (!isInMonth(info) && !showsOtherMonths) return <span key={date.epochDay} />;
          return (
            <Press
              key={date.epochDay}
              target={{ type: 'event', day: date.epochDay }}
              data-day={date.epochDay}
              tabIndex={info === tabStop ? 0 : -1}
              aria-label={dayName(info)}
              aria-current={date.epochDay === today ? 'date' : undefined}
              className={dayClass(info, date.epochDay === today, isInMonth(info))}
            >
              <DayFace info={info} hidesLabel={look === 'numbers'} />
            </Press>
          );
        })}
      </div>
    </div>
  );
}

/** The first of the three weeks to show. That of today is the middle one where the month has a week on both sides. */
export function firstOfThreeWeeks(placeOfToday: number, rowCount: number): number {
  // In a month of 5 rows, place 16 is in row 2, so the weeks start at row 1. Place 3 would give -1
  // and is raised to 0; place 30 would give 3 and is lowered to 2, the last start that leaves
  // three rows. `rowCount` must be at least 3, or the result is negative.
  return Math.min(Math.max(Math.floor(placeOfToday / 7) - 1, 0), rowCount - 3);
}

function dayClass({ date, hasMark }: DayLunarInfo, isToday: boolean, isInMonth: boolean): string {
  return [
    styles.day,
    isToday && styles.today,
    date.weekday > 5 && styles.weekend,
    hasMark && styles.named,
    !isInMonth && styles.outside,
  ]
    .filter(Boolean)
    .join(' ');
}

/**
 * In characters, the ellipsis included: a label of six stays whole, and one of seven becomes its
 * first five and `…`.
 */
const longestLabel = 6;

function DayFace({ info, hidesLabel }: { readonly info: DayLunarInfo; readonly hidesLabel: boolean }) {
  const { date, label, badge } = info;
  const text = label.length > longestLabel ? `${label.slice(0, longestLabel - 1)}…` : label;
  return (
    <>
      <span className={styles.number}>{date.day}</span>
      {!hidesLabel && (
        <span className={styles.label} style={{ '--length': text.length } as CSSProperties}>
          {text}
        </span>
      )}
      {!hidesLabel && <DayBadge badge={badge} />}
    </>
  );
}

/**
 * The rest days are known by their label, not by their column, so they stay right whichever day
 * the week starts with.
 */
export function WeekdayLabels({ weekStart }: { readonly weekStart: number }) {
  return (
    <div className={styles.weekdays} aria-hidden>
      {weekdayHeaderLabels(weekStart).map(label => (
        <span key={label} className={label === '六' || label === '日' ? styles.restDay : undefined}>
          {label}
        </span>
      ))}
    </div>
  );
}

/** Moves the focus by keys, among the days that are seen. */
function moveFocus(event: KeyboardEvent<HTMLElement>, weekStart: number): void {
  const { target, currentTarget } = event;
  const day = target instanceof HTMLElement ? Number(target.dataset.day) : Number.NaN;
  // An element without `data-day` gives NaN and is ignored. Keys that lead to no day return before
  // `preventDefault`, so they keep their usual effect.
  const next = Number.isNaN(day) ? null : dayAfterKey(DateTime.ofEpochDay(day), event, weekStart);
  if (!next) return;
  event.preventDefault();
  // Only days that are drawn can be found. If the next one lies outside the grid or is hidden, the
  // focus stays where it is.
  currentTarget.querySelector<HTMLElement>(`[data-day="${next.epochDay}"]`)?.focus();
}

interface MonthNumberProps {
  /** Today, as `epochDay`. */
  readonly today: number;
  readonly children: ReactNode;
}

/** Puts the number of the month behind its days, large and pale. */
export function WithMonthNumber({ today, children }: MonthNumberProps) {
  // The number comes from `today`, so it doesn't follow a `month` given to the days inside.
  return (
    <div className={styles.ground}>
      <span className={styles.monthNumber} aria-hidden>
        {DateTime.ofEpochDay(today).month}
      </span>
      {children}
    </div>
  );
}
