/*
 * Shows the current year's holidays as a summary of totals followed by a card for each period. The
 * periods are derived from the statutory day table on every render and passed down, so the summary
 * and the cards count the same data. Nothing is stored here: a new revision of the table or a new
 * current day leads to a fresh calculation.
 */
import BeachAccessRounded from '@mui/icons-material/BeachAccessRounded';
import type { DateTime } from '../../../base/time/date_time.ts';
import { statutoryDayTableKey } from '../../../calendar_core/days/statutory_day_table.ts';
import { EmptyState } from '../../../ui_common/cards/empty_state.tsx';
import { useService } from '../../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../../ui_common/state/use_notifier.tsx';
import { useToday } from '../../../ui_common/state/use_today.tsx';
import { useAccentStyle } from '../../cards/accent_style.tsx';
import { SpecialDayDateBadge } from '../../cards/special_day_date_badge.tsx';
import { daysOffColor } from '../festival_color.ts';
import { DayList } from '../overview/day_list.tsx';
import { holidayPeriodRangeText, holidayPeriodStatus, makeUpWorkdayText } from './holiday_period_texts.ts';
import { buildHolidayPeriods, type HolidayPeriod } from './holiday_periods.ts';
import styles from './holiday_schedule_tab.module.css';

/** The statutory days off of this year, and the workdays that make up for them. */
export function HolidayScheduleTab() {
  const statutoryDays = useService(statutoryDayTableKey);
  // The snapshot is read from the service during render, so this subscription is what redraws the
  // tab when the table changes.
  useNotifier(statutoryDays.revision);
  const today = useToday();
  const periods = buildHolidayPeriods(statutoryDays.snapshot, today.year);
  // This hook has to stay above the early return, because React needs the same hooks in the same
  // order on each render.
  const accent = useAccentStyle(daysOffColor);
  // Periods are built from days off, so a year for which just make-up workdays are known ends up
  // here too.
  if (periods.length === 0) return <EmptyState icon={BeachAccessRounded} text="暂无节假日安排数据" />;
  return (
    <div style={accent}>
      <HolidaySummaryCard year={today.year} periods={periods} />
      <DayList label={`${today.year}年节假日安排`}>
        {periods.map(period => (
          <HolidayPeriodCard key={period.firstDay.epochDay} period={period} today={today} />
        ))}
      </DayList>
    </div>
  );
}

interface HolidaySummaryCardProps {
  readonly year: number;
  readonly periods: readonly HolidayPeriod[];
}

function HolidaySummaryCard({ year, periods }: HolidaySummaryCardProps) {
  const daysOff = periods.flatMap(({ days }) => days).length;
  // Counts the workdays that were assigned to a period; one that belongs to no holiday is not part
  // of the sum.
  const workdays = periods.flatMap(({ makeUpWorkdays }) => makeUpWorkdays).length;
  // For the built-in days of 2026 this is 33 days off minus 6 make-up workdays, which gives 27.
  // The highlighting tone is used when the result is above zero.
  const gained = daysOff - workdays;
  return (
    <div className={styles.head}>
      <section className={styles.summary}>
        <h2>
          <BeachAccessRounded />
          {year}年节假日概览
        </h2>
        <dl>
          <Figure label="节假日数" value={`${periods.length}个`} tone={styles.accent} />
          <Figure label="累计放假" value={`${daysOff}天`} tone={styles.accent} />
          <Figure label="调休上班" value={`${workdays}天`} />
          <Figure label="净增假期" value={`${gained}天`} tone={gained > 0 ? styles.gain : undefined} />
        </dl>
      </section>
      <h2 className={styles.heading}>{year}年节假日安排</h2>
    </div>
  );
}

interface FigureProps {
  readonly label: string;
  readonly value: string;
  readonly tone?: string | undefined;
}

/**
 * Without a `tone` the value gets no class and keeps the plain look, as the make-up workdays do.
 */
function Figure({ label, value, tone }: FigureProps) {
  return (
    <div>
      <dt>{label}</dt>
      <dd className={tone}>{value}</dd>
    </div>
  );
}

interface HolidayPeriodCardProps {
  readonly period: HolidayPeriod;
  readonly today: DateTime;
}

function HolidayPeriodCard({ period, today }: HolidayPeriodCardProps) {
  const { name, firstDay, days, makeUpWorkdays } = period;
  // The same difference that `holidayPeriodStatus` uses, so the colour of the badge and its text
  // change on the same day. If one of them is changed, the other has to follow.
  const daysLeft = firstDay.daysSince(today);
  const state = daysLeft < 0 ? styles.past : daysLeft === 0 ? styles.today : '';
  return (
    <li className={styles.period}>
      <SpecialDayDateBadge date={firstDay} />
      <div className={styles.texts}>
        <h3>{name}</h3>
        <p>
          <span className={styles.kind}>假期</span>
          {holidayPeriodRangeText(period)}
        </p>
        {makeUpWorkdays.length > 0 && (
          <p>
            <span className={styles.kind}>调休</span>
            {makeUpWorkdays.map(makeUpWorkdayText).join('、')}
          </p>
        )}
      </div>
      <div className={`${styles.badge} ${state}`}>
        <strong>共{days.length}天</strong>
        <span>{holidayPeriodStatus(period, today)}</span>
      </div>
    </li>
  );
}
