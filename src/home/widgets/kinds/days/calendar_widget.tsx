/*
 * Draws a calendar around today: three weeks beside the month number at medium size, otherwise a
 * month under a title that shares its state through `shown`.
 */
import { MonthDays, WithMonthNumber } from '../parts/month_days.tsx';
import { MonthTitle, useShownMonth } from '../parts/month_title.tsx';
import type { WidgetProps } from '../widget_content.ts';
import styles from './calendar_widget.module.css';

/** 月历: three weeks, or the month. */
export function CalendarWidget({ content: { today }, size }: WidgetProps<'calendar'>) {
  // Medium doesn't use this, but hooks must run in the same order on every render, so it stands
  // before the branch.
  const shown = useShownMonth(today);
  if (size === 'medium') {
    return (
      <WithMonthNumber today={today}>
        <MonthDays today={today} isThreeWeeks />
      </WithMonthNumber>
    );
  }
  return (
    <div className={styles.month}>
      <MonthTitle shown={shown} />
      <MonthDays today={today} month={shown.month} />
    </div>
  );
}
