/*
 * Draws one large month as a table of weeks and weekdays. The grid comes from monthGeometry; what
 * a day says comes from the shared YearDaysState, which gives its label, badge and mark. The
 * settings decide whether lunar days and work badges appear, both to the eye and in the spoken
 * label.
 */
import type { CSSProperties } from 'react';
import type { DateTime } from '../../base/time/date_time.ts';
import { dateText, monthText } from '../../calendar_core/days/date_texts.ts';
import { weekdayHeaderLabels } from '../../calendar_core/days/weeks.ts';
import type { StatutoryDayMark } from '../../calendar_core/days/work_state_snapshot.ts';
import type { DayLunarInfo } from '../../calendar_core/festivals/day_labels.ts';
import dayStyles from '../../month_grid/cell/month_day_cell.module.css';
import { monthGeometry } from '../../month_grid/month_geometry.ts';
import { isRestDay } from '../../month_grid/rest_day.ts';
import type { YearDaysState } from './year_days.ts';
import styles from './year_mini_month.module.css';

interface YearMiniMonthProps {
  readonly month: DateTime;
  readonly days: YearDaysState;
}

/** A large month of a year, with lunar days or with marks for what is on its days. */
export function YearMiniMonth({ month, days }: YearMiniMonthProps) {
  const { weekStart } = days.settings;
  const { firstDay, rowCount } = monthGeometry(month, weekStart);
  // Each week is known by its first day: row 2 begins 14 days after firstDay, which may lie in the
  // month before.
  const weeks = Array.from({ length: rowCount }, (_, row) => firstDay.addDays(row * 7));
  return (
    <table aria-label={monthText(month)} className={styles.table}>
      <thead>
        <tr>
          {weekdayHeaderLabels(weekStart).map(label => (
            <th key={label} scope="col" aria-label={`星期${label}`}>
              {label}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {weeks.map(week => (
          <tr key={week.epochDay}>
            {[0, 1, 2, 3, 4, 5, 6].map(column => {
              const day = week.addDays(column);
              // Days of the neighbouring months leave an empty cell. It keeps the later days under
              // their weekdays, and no date appears twice in the year.
              return day.month === month.month ? (
                <Day key={column} info={days.labels.forDate(day)} days={days} />
              ) : (
                <td key={column} />
              );
            })}
          </tr>
        ))}
      </tbody>
    </table>
  );
}

function Day({ info, days }: { readonly info: DayLunarInfo; readonly days: YearDaysState }) {
  const { date, label, hasMark, badge } = info;
  const { yearViewShowLunar: showsLunar, yearViewShowWorkBadges: showsBadges } = days.settings;
  const isToday = date.isSameDay(days.today);
  // While lunar days are shown the marks are an empty map, so this is undefined and the day gets
  // no mark class.
  const mark = days.marks.get(date.epochDay);
  // The value of a mark is itself the name of a class. A new kind of mark needs a class of that
  // name in the style sheet.
  const names = [isToday && styles.today, isRestDay(info) && styles.restDay, mark && styles[mark]];
  // The label replaces the cell's text for screen readers, so whatever is shown must be repeated
  // here. Parts that are switched off or empty are filtered out and leave no stray comma.
  const spoken = [dateText(date), showsLunar && label, showsBadges && badge];
  return (
    <td
      className={names.filter(Boolean).join(' ')}
      aria-label={spoken.filter(Boolean).join('，')}
      aria-current={isToday ? 'date' : undefined}
    >
      <span className={styles.number}>{date.day}</span>
      {showsBadges && badge && <YearDayBadge text={badge} isBesideOneFigure={date.day < 10} />}
      {showsLunar && <LunarLabel text={label} isNamed={hasMark} />}
    </td>
  );
}

/** The lunar day, or the festival in its place. Names become smaller where they do not fit; the longest are cut. */
function LunarLabel({ text, isNamed }: { readonly text: string; readonly isNamed: boolean }) {
  // Five characters still count as fitting. From six on, the title holds the whole text, since the
  // end may be cut.
  const isCut = text.length > 5;
  const names = [styles.lunar, isNamed && styles.named, isCut && styles.long];
  return (
    <span
      className={names.filter(Boolean).join(' ')}
      title={isCut ? text : undefined}
      style={{ '--length': Math.max(text.length, 1) } as CSSProperties}
    >
      {text}
    </span>
  );
}

interface YearDayBadgeProps {
  readonly text: StatutoryDayMark;
  /**
   * True for the days 1 to 9, whose number is narrower, so the badge gets another place.
   */
  readonly isBesideOneFigure: boolean;
}

function YearDayBadge({ text, isBesideOneFigure }: YearDayBadgeProps) {
  // Any mark other than 休 takes the colour of a workday.
  const color = text === '休' ? dayStyles.off : dayStyles.work;
  const place = isBesideOneFigure ? styles.besideOneFigure : '';
  return <span className={`${styles.badge} ${color} ${place}`}>{text}</span>;
}
