/*
 * Draws today's date, alone or beside a small calendar. Both widgets need only `today` from their
 * content and leave the drawing to shared parts.
 */
import { MonthDays, WithMonthNumber } from '../parts/month_days.tsx';
import { TodayBlock } from '../parts/today_block.tsx';
import type { WidgetProps } from '../widget_content.ts';
import styles from './today_widgets.module.css';

/** 今日信息 */
export function TodayWidget({ content: { today } }: WidgetProps<'today'>) {
  // The block has the widget to itself, hence larger type than the 62 beside a calendar.
  return (
    <div className={styles.whole}>
      <TodayBlock day={today} fontSize={68} />
    </div>
  );
}

/** 今日与日历 */
export function TodayCalendarWidget({ content: { today } }: WidgetProps<'todayCalendar'>) {
  // Both halves get the same day number, so the block and the calendar can't disagree.
  return (
    <div className={styles.halves}>
      <TodayBlock day={today} fontSize={62} />
      <div className={styles.month}>
        <WithMonthNumber today={today}>
          <MonthDays today={today} look="numbers" />
        </WithMonthNumber>
      </div>
    </div>
  );
}
