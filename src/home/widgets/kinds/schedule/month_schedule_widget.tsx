/*
 * Shows a month as weeks with bars for its items, and fits the number of bars to the height it
 * has. The widget measures its room and works out how many lanes a day can hold. Each Week then
 * cuts the spans into bars, draws those whose lane fits and counts the others day by day as "+2".
 * Where OpenContext holds null it acts as a preview, with at most three lanes and no counts.
 */
import { type CSSProperties, useContext } from 'react';
import { DateTime } from '../../../../base/time/date_time.ts';
import { dayName } from '../../../../month_grid/day_name.ts';
import { monthGeometry } from '../../../../month_grid/month_geometry.ts';
import { cssColor } from '../../../../ui_common/look/color.ts';
import { useRoom } from '../../../../ui_common/split/use_room.tsx';
import { useTextMeasure } from '../../../../ui_common/text_measure/use_text_measure.tsx';
import { WeekdayLabels } from '../parts/month_days.tsx';
import { MonthTitle, useShownMonth } from '../parts/month_title.tsx';
import { OneByOne } from '../parts/one_by_one.tsx';
import { OpenContext, Press } from '../parts/press.tsx';
import { useDayInfo, useMarksRoundDays, useShowsOtherMonths, useWeekStart } from '../parts/use_calendar.tsx';
import type { WidgetProps, WidgetSpan } from '../widget_content.ts';
import styles from './month_schedule_widget.module.css';
import { barsOfDays, type WeekBar } from './week_bars.ts';

/** Heights of the top of a day and of a bar, each with its gap, in pixels as designed. */
const [headHeight, laneHeight] = [41, 15];

/** 整月日程 */
export function MonthScheduleWidget({ content: { today, spans } }: WidgetProps<'monthSchedule'>) {
  const shown = useShownMonth(today, 1);
  const weekStart = useWeekStart();
  const showsOtherMonths = useShowsOtherMonths();
  const isPreview = useContext(OpenContext) === null;
  const [{ height }, measure] = useRoom();
  const { textScale } = useTextMeasure();
  const { firstDay, rowCount } = monthGeometry(shown.month, weekStart);
  // Dividing by the text scale brings the row to the designed pixels in which headHeight and
  // laneHeight are given, so larger text leaves fewer lanes.
  const rowHeight = height / rowCount / textScale;
  // A row of 120 has floor((120 - 41) / 15) = 5 lanes. A low row, or a height of 0, would give
  // none or a negative number, so two is the least.
  const laneCount = Math.max(Math.floor((rowHeight - headHeight) / laneHeight), 2);
  // While the height is 0 there are no weeks at all, as the number of lanes would mean nothing
  // yet.
  const weeks = Array.from({ length: height > 0 ? rowCount : 0 }, (_, row) => firstDay.epochDay + 7 * row);
  // The number of the month is enough, since a grid does not reach the same month of another year.
  // Below, spans of several days are kept even if they touch hidden days; an item of one day goes
  // when its day is hidden.
  const isShown = (day: number) => showsOtherMonths || DateTime.ofEpochDay(day).month === shown.month.month;
  return (
    <div className={styles.column}>
      <MonthTitle shown={shown} />
      <WeekdayLabels weekStart={weekStart} />
      <div ref={measure} className={styles.weeks} style={{ '--weeks': rowCount } as CSSProperties}>
        <OneByOne>
          {weeks.map(first => (
            <Week
              key={first}
              {...{ first, today, isShown }}
              month={shown.month.month}
              spans={spans.filter(span => span.lastDay > span.firstDay || isShown(span.firstDay))}
              laneCount={isPreview ? Math.min(laneCount, 3) : laneCount}
            />
          ))}
        </OneByOne>
      </div>
    </div>
  );
}

interface WeekProps {
  /** The first day of the week as `epochDay`, and today. */
  readonly first: number;
  readonly today: number;
  readonly month: number;
  /**
   * False for a day of another month when those are not shown. The week then puts an empty cell in
   * its place, so that the days after it keep their columns.
   */
  readonly isShown: (day: number) => boolean;
  readonly spans: readonly WidgetSpan[];
  readonly laneCount: number;
}

function Week({ first, today, month, isShown, spans, laneCount }: WeekProps) {
  const isPreview = useContext(OpenContext) === null;
  const bars = barsOfDays(spans, first);
  const days = [0, 1, 2, 3, 4, 5, 6].map(column => first + column);
  return (
    <div className={styles.week}>
      {days.map(day =>
        isShown(day) ? <DayHead key={day} {...{ day, today, month }} /> : <span key={day} />,
      )}
      {bars
        .filter(({ lane }) => lane < laneCount)
        .map(bar => (
          <Bar key={bar.span.key} {...bar} />
        ))}
      {!isPreview &&
        days.map((day, column) => {
          // A hidden bar counts on each day it covers: with three lanes, bars on lanes 3 and 4
          // over the same Tuesday give "+2" there, and a hidden bar of three days adds one to
          // three counts.
          const count = bars.filter(bar => bar.lane >= laneCount && covers(bar, column)).length;
          // Grid columns count from 1, days of the week from 0. The count stands on the last lane
          // that is drawn.
          const style = { gridColumn: column + 1, '--lane': laneCount - 1 } as CSSProperties;
          return (
            count > 0 && (
              <span key={day} className={styles.hidden} style={style}>
                {`+${count}`}
              </span>
            )
          );
        })}
    </div>
  );
}

/**
 * The end is exclusive: a bar at column 2 with three days covers 2, 3 and 4, but not 5.
 */
function covers({ column, dayCount }: WeekBar, day: number): boolean {
  return column <= day && day < column + dayCount;
}

interface DayHeadProps {
  readonly day: number;
  readonly today: number;
  readonly month: number;
}

function DayHead({ day, today, month }: DayHeadProps) {
  const info = useDayInfo()(day);
  const isRound = useMarksRoundDays();
  const { date, label, hasMark, badge } = info;
  // Conditions that fail leave false or undefined here, which the filter removes before the names
  // are joined. Today keeps its own style and gets the square one on top when days are not marked
  // round.
  const names = [
    styles.day,
    day === today && styles.today,
    day === today && !isRound && styles.square,
    date.weekday > 5 && styles.weekend,
    hasMark && styles.named,
    date.month !== month && styles.outside,
  ];
  return (
    <Press
      target={{ type: 'event', day }}
      aria-label={dayName(info)}
      className={names.filter(Boolean).join(' ')}
    >
      <span className={styles.face}>
        <span className={styles.number}>{date.day}</span>
        <span className={styles.label} style={{ '--length': label.length } as CSSProperties}>
          {label}
        </span>
      </span>
      {badge && <span className={badge === '休' ? styles.off : styles.work}>{badge}</span>}
    </Press>
  );
}

/**
 * Draws the part of a span that lies in one week. A span over two weeks has a bar in each: the
 * first ends with "›", the second begins with "‹". Column 5 with two days becomes "6 / span 2" in
 * the grid.
 */
function Bar({ span, column, dayCount, lane, beginsEarlier, endsLater }: WeekBar) {
  const { title, color, target, isDimmed, firstDay, lastDay } = span;
  // Whether a bar is long depends on the whole span, so a single day left over in the next week
  // still looks like part of something longer.
  const names = [styles.bar, lastDay > firstDay && styles.long, isDimmed && styles.dimmed];
  return (
    <Press
      target={target}
      className={names.filter(Boolean).join(' ')}
      style={
        {
          '--item': cssColor(color),
          '--lane': lane,
          gridColumn: `${column + 1} / span ${dayCount}`,
        } as CSSProperties
      }
    >
      {`${beginsEarlier ? '‹ ' : ''}${title}${endsLater ? ' ›' : ''}`}
    </Press>
  );
}
