/*
 * Draws the active shift plan as a strip of seven days from today or as a month that can be
 * turned. `ShiftWidget` deals with the missing plan and picks the layout, so both layouts can rely
 * on having one. Each day goes through `Day`, which asks the plan for its entry and opens the
 * shift page on that day. The name of the plan in the head opens the same page without a day.
 */
import { DateTime } from '../../../../base/time/date_time.ts';
import { fullDayText, monthDayText } from '../../../../calendar_core/days/date_texts.ts';
import { weekdayLabel } from '../../../../calendar_core/days/weeks.ts';
import { monthGeometry } from '../../../../month_grid/month_geometry.ts';
import { ShiftDay } from '../../../../special_days/shifts/calendar/shift_day.tsx';
import type { ShiftPlan } from '../../../../special_days/shifts/plan/shift_plan.ts';
import { WeekdayLabels } from '../parts/month_days.tsx';
import { MonthTitle, useShownMonth } from '../parts/month_title.tsx';
import { Press } from '../parts/press.tsx';
import { useWeekStart } from '../parts/use_calendar.tsx';
import type { WidgetProps } from '../widget_content.ts';
import styles from './shift_widget.module.css';

/** 排班日历: seven days, or the month. */
export function ShiftWidget({ content: { today, plan }, size }: WidgetProps<'arrange'>) {
  // There may be no active plan; the button then leads to the page for shifts.
  if (!plan) {
    return (
      <Press target={{ type: 'arrange' }} className={styles.none}>
        暂无排班方案
      </Press>
    );
  }
  // Both layouts take the same props, so only the component has to be chosen. Every size other
  // than medium gets the month.
  const Layout = size === 'medium' ? SevenDays : WholeMonth;
  return <Layout plan={plan} today={today} />;
}

interface PlanProps {
  readonly plan: ShiftPlan;
  /** Today, as `epochDay`. */
  readonly today: number;
}

/**
 * Begins with today, not with the start of the week, so the first column is marked without
 * comparing dates.
 */
function SevenDays({ plan, today }: PlanProps) {
  return (
    <div className={styles.column}>
      <header className={styles.head}>
        <PlanName {...plan} />
        <span>{monthDayText(DateTime.ofEpochDay(today))}</span>
      </header>
      <div className={styles.seven}>
        {[0, 1, 2, 3, 4, 5, 6].map(place => {
          // Adding to the day number crosses the ends of months and years without special care.
          const day = DateTime.ofEpochDay(today + place);
          return (
            <div
              key={day.epochDay}
              className={place === 0 ? `${styles.named} ${styles.today}` : styles.named}
            >
              <span>{place === 0 ? '今天' : weekdayLabel(day.weekday, '周')}</span>
              <Day {...{ plan, today, day }} />
            </div>
          );
        })}
      </div>
    </div>
  );
}

/**
 * The shown month comes from `useShownMonth`, which the title shares. `today` stays the real day,
 * so it is marked only in its own month.
 */
function WholeMonth({ plan, today }: PlanProps) {
  const shown = useShownMonth(today);
  const weekStart = useWeekStart();
  // The labels and the grid must use the same `weekStart`, or the days would stand under the wrong
  // weekdays.
  const { firstDay, rowCount } = monthGeometry(shown.month, weekStart);
  // The grid has 7 cells a row, so 5 rows make 35. Days of the neighbouring months become empty
  // cells, which keep the others in their columns: if the grid begins two days before the month,
  // the 1st stands in the third cell.
  return (
    <div className={styles.column}>
      <header className={styles.head}>
        <PlanName {...plan} />
        <MonthTitle shown={shown} />
      </header>
      <WeekdayLabels weekStart={weekStart} />
      <div className={styles.month}>
        {Array.from({ length: 7 * rowCount }, (_, place) => firstDay.addDays(place)).map(day =>
          day.month === shown.month.month ? (
            <Day key={day.epochDay} {...{ plan, today, day }} />
          ) : (
            <span key={day.epochDay} />
          ),
        )}
      </div>
    </div>
  );
}

/**
 * A name that is empty or only spaces would leave a button that can't be seen, so 排班 takes its
 * place.
 */
function PlanName({ name }: Pick<ShiftPlan, 'name'>) {
  return (
    <Press target={{ type: 'arrange' }} className={styles.name}>
      {name.trim() || '排班'}
    </Press>
  );
}

/**
 * The label reads out the full date and the name of the shift, for those who can't see the cell.
 * For other days `aria-current` is undefined, and React then leaves the attribute out.
 */
function Day({ plan, today, day }: PlanProps & { readonly day: DateTime }) {
  return (
    <Press
      target={{ type: 'arrange', day: day.epochDay }}
      aria-label={`${fullDayText(day)}，${plan.dayEntry(day).name}`}
      aria-current={day.epochDay === today ? 'date' : undefined}
      className={styles.day}
    >
      <ShiftDay plan={plan} day={day} />
    </Press>
  );
}
