/*
 * Shows one column for each list in days, beginning with today. A list has no date of its own: its
 * place added to today gives the day, so the third list belongs to today + 2 and an empty day
 * still needs its empty list. Each column looks up its day for the head and draws the items below
 * it.
 */
import type { CSSProperties } from 'react';
import { weekdayLabel } from '../../../../calendar_core/days/weeks.ts';
import { cssColor } from '../../../../ui_common/look/color.ts';
import { DayBadge } from '../parts/day_badge.tsx';
import { OneByOne } from '../parts/one_by_one.tsx';
import { Press } from '../parts/press.tsx';
import { useDayInfo } from '../parts/use_calendar.tsx';
import type { WidgetItem, WidgetProps } from '../widget_content.ts';
import styles from './week_widget.module.css';

/** 一周视图 */
export function WeekWidget({ content: { today, days } }: WidgetProps<'week'>) {
  return (
    <div className={styles.week}>
      <OneByOne>
        {days.map((items, column) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a column is a day, counted from today.
          <DayColumn key={column} day={today + column} isToday={column === 0} items={items} />
        ))}
      </OneByOne>
    </div>
  );
}

interface DayColumnProps {
  readonly day: number;
  readonly isToday: boolean;
  /**
   * Keys have to differ within one day only, since each column renders its own list; the samples
   * use the same keys on each day.
   */
  readonly items: readonly WidgetItem[];
}

/**
 * The items keep the order in which they come, and none is left out here. The head and the items
 * are pressed separately: the head opens the day, an item its own target.
 */
function DayColumn({ day, isToday, items }: DayColumnProps) {
  const info = useDayInfo()(day);
  const { date, label, badge } = info;
  return (
    <section className={isToday ? `${styles.day} ${styles.today}` : styles.day}>
      <Press target={{ type: 'event', day }} className={styles.head}>
        <span className={styles.weekday}>{weekdayLabel(date.weekday, '周')}</span>
        <b className={styles.date}>{`${date.month}/${date.day}`}</b>
        <span className={styles.label}>{label}</span>
        <DayBadge badge={badge} />
      </Press>
      <ul className={styles.items}>
        {items.map(({ key, target, title, time, color, isDimmed }) => (
          <li key={key}>
            <Press
              target={target}
              className={isDimmed ? `${styles.item} ${styles.dimmed}` : styles.item}
              style={{ '--item': cssColor(color) } as CSSProperties}
            >
              <span className={styles.title}>{title}</span>
              <span className={styles.time}>{time}</span>
            </Press>
          </li>
        ))}
      </ul>
    </section>
  );
}
