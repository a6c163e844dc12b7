/*
 * Draws one year of the scrolled list: a head with the lunar year, and below it the twelve months.
 * The layout decides between large months, which show what is on their days, and compact calendars
 * with a legend in the head. Its lengths reach the style sheet as custom properties, while
 * useDrawnMonths decides which months already have their days.
 */
import { type CSSProperties, memo } from 'react';
import type { DateTime } from '../../base/time/date_time.ts';
import { firstCalendarYear } from '../../calendar_core/days/calendar_dates.ts';
import { zodiacAnimal } from '../../calendar_core/lunar/ganzhi.ts';
import { LunarDate } from '../../calendar_core/lunar/lunar_date.ts';
import type { AgendaFilter } from '../../events/range/agenda_filter.ts';
import type { MonthScroller } from '../../month_grid/months/month_scroller.ts';
import { CompactMonthCalendar } from '../../month_grid/small/compact_month_calendar.tsx';
import { LargeMonths } from './large_months.tsx';
import { monthsOfYear } from './months_of_year.ts';
import { useDrawnMonths } from './use_drawn_months.tsx';
import type { YearLayout } from './year_layout.ts';
import { YearMonthCell } from './year_month_cell.tsx';
import styles from './year_page.module.css';

interface YearPageProps {
  readonly year: number;
  readonly scroller: MonthScroller;
  readonly layout: YearLayout;
  readonly filter: AgendaFilter;
  /**
   * Reaches the compact calendars only; large months have no week numbers.
   */
  readonly showWeeks: boolean;
  /**
   * The page is memoized, so this should stay the same function between renders. A new one would
   * draw every page again.
   */
  readonly openMonth: (month: DateTime) => void;
}

/** A year with its twelve months. */
export const YearPage = memo(function YearPage({
  year,
  scroller,
  layout,
  filter,
  showWeeks,
  openMonth,
}: YearPageProps) {
  const { columns, monthWidth, monthHeight, spacing, rowHeight, isLarge } = layout;
  // The scroller counts years from firstCalendarYear, so the year becomes its row. The columns
  // make each step of drawing one whole row of months.
  const isDrawn = useDrawnMonths(scroller, year - firstCalendarYear, columns);
  // The same numbers are behind yearHeight, by which the list places its rows. A length changed
  // only in the style sheet would make the pages disagree with the scroller.
  const lengths = {
    '--columns': columns,
    '--month-width': `${monthWidth}px`,
    '--month-height': `${monthHeight}px`,
    '--spacing': `${spacing}px`,
    '--row': `${rowHeight}px`,
  };
  return (
    <section aria-label={`${year}年`} className={styles.page} style={lengths as CSSProperties}>
      <header className={styles.header}>
        <h2 className={styles.year}>{year}年</h2>
        {isLarge ? <span className={styles.lunarYear}>{lunarYearName(year)}</span> : <Legend year={year} />}
      </header>
      <div className={styles.months}>
        {isLarge ? (
          <LargeMonths {...{ year, filter, isDrawn, openMonth }} />
        ) : (
          monthsOfYear(year).map(month => (
            <YearMonthCell key={month.month} month={month} onOpen={openMonth}>
              {isDrawn(month.month) && (
                <CompactMonthCalendar
                  displayMonth={month}
                  showWeekNumbers={showWeeks}
                  cellSize={rowHeight}
                  {...(rowHeight < 24 && { dayStyle: smallDays })}
                />
              )}
            </YearMonthCell>
          ))
        )}
      </div>
    </section>
  );
});

/**
 * Used for weeks lower than 24 pixels, which are the 19 pixel ones of narrow windows. Kept outside
 * the component so that each render passes the same object.
 */
const smallDays = { fontSize: '0.5625rem' };

/** What the marks on small days mean. */
function Legend({ year }: { readonly year: number }) {
  return (
    <>
      <span className={`${styles.line} ${styles.thick}`} />
      <span>{lunarYearName(year)}</span>
      <span className={styles.line} />
      <span>农历初一</span>
      <span className={styles.workday}>班</span>
      <span className={styles.dayOff}>休</span>
    </>
  );
}

/** 丁未羊年: the lunar year that begins in it. */
function lunarYearName(year: number): string {
  // Asks for the first day of the lunar year, as the days of January still belong to the lunar
  // year before. For 2027 this gives 丁未, and with its animal 丁未羊年.
  const { yearGanzhi } = LunarDate.fromLunar(year, 1, 1);
  return `${yearGanzhi}${zodiacAnimal(yearGanzhi)}年`;
}
