/*
 * Shows today and the two days after it: heads on top, then bars for what lasts all day, then the
 * timed items against the hours. The bars come from barsOfDays, limited to three columns, and the
 * timed items from placedItems, which gives each a lane among those beside it. Hours draws one
 * scrolling list for the three days and moves it to the first hour that matters.
 */
import { type CSSProperties, useLayoutEffect, useRef } from 'react';
import { deviceKey } from '../../../../app_state/device_services.ts';
import { clockText } from '../../../../calendar_core/days/date_texts.ts';
import { weekdayLabel } from '../../../../calendar_core/days/weeks.ts';
import { cssColor } from '../../../../ui_common/look/color.ts';
import { useService } from '../../../../ui_common/state/services_context.tsx';
import { DayBadge } from '../parts/day_badge.tsx';
import { OneByOne } from '../parts/one_by_one.tsx';
import { placeSideBySide } from '../parts/place_side_by_side.ts';
import { Press } from '../parts/press.tsx';
import { useDayInfo } from '../parts/use_calendar.tsx';
import type { WidgetItem, WidgetProps, WidgetTimedItem } from '../widget_content.ts';
import styles from './three_day_widget.module.css';
import { barsOfDays } from './week_bars.ts';

/**
 * Offsets from today. Their number also tells barsOfDays how many days to cut the spans to.
 */
const columns = [0, 1, 2];

/** 三日视图 */
export function ThreeDayWidget({ content }: WidgetProps<'threeDay'>) {
  // In the grid of all-day items the first column belongs to the label 全天, so a bar at column 0
  // begins at grid column 2. Lanes count from 0 and grid rows from 1.
  const { today, allDay } = content;
  return (
    <div className={styles.days}>
      <div className={styles.heads}>
        {columns.map(column => (
          <DayHead key={column} day={today + column} isToday={column === 0} />
        ))}
      </div>
      <div className={styles.allDay}>
        <span className={styles.axis}>全天</span>
        {barsOfDays(allDay, today, columns.length).map(({ span, column, dayCount, lane }) => (
          <Press
            key={span.key}
            target={span.target}
            className={itemClass(styles.bar, span)}
            style={{ ...colorOf(span), gridColumn: `${column + 2} / span ${dayCount}`, gridRow: lane + 1 }}
          >
            {span.title}
          </Press>
        ))}
      </div>
      <Hours {...content} />
    </div>
  );
}

/**
 * The cast is needed because CSSProperties does not know custom properties such as --item.
 */
function colorOf({ color }: WidgetItem): CSSProperties {
  return { '--item': cssColor(color) } as CSSProperties;
}

function itemClass(name: string | undefined, { isDimmed }: WidgetItem): string {
  return isDimmed ? `${name} ${styles.dimmed}` : `${name}`;
}

function DayHead({ day, isToday }: { readonly day: number; readonly isToday: boolean }) {
  const info = useDayInfo()(day);
  const { date, label, badge } = info;
  return (
    <Press
      target={{ type: 'event', day }}
      className={isToday ? `${styles.head} ${styles.today}` : styles.head}
    >
      <span className={badge ? styles.besideBadge : undefined}>
        {`${weekdayLabel(date.weekday, '周')} ${date.month}/${date.day} ${label}`}
      </span>
      <DayBadge badge={badge} />
    </Press>
  );
}

/** How far the text of an hour reaches above its line, with a little room, in pixels. */
const aboveLine = 8;

/** The least length of an item in minutes. What is over sooner still has to be read and pressed. */
const leastMinutes = 20;

function Hours({ today, timed, startMinute, endMinute }: WidgetProps<'threeDay'>['content']) {
  const { clock } = useService(deviceKey);
  const room = useRef<HTMLDivElement>(null);
  // Works for full hours only: 480 to 900 gives the seven hours from 8 to 14, and the last of them
  // ends at 15:00.
  const hours = Array.from({ length: (endMinute - startMinute) / 60 }, (_, hour) => startMinute / 60 + hour);

  const firstHour = firstHourInSight(timed, clock.now.hour);

  // Where not all hours have room, the list begins at the first that matters.
  useLayoutEffect(() => {
    // Runs before the browser paints, so the jump is not seen, and again only when the first hour
    // or the range changes, so other renders leave the user's scrolling alone.
    const element = room.current;
    // With hours from 8 to 15, a first hour of 10 gives 2 / 7 of the height. A first hour of 7
    // gives a negative share, and scrollTo then stops at the top.
    const share = (firstHour - startMinute / 60) / hours.length;
    element?.scrollTo({ top: element.scrollHeight * share - aboveLine });
  }, [firstHour, startMinute, hours.length]);

  return (
    <div ref={room} className={styles.room}>
      <div className={styles.hours} style={{ '--hours': hours.length } as CSSProperties}>
        {hours.map(hour => (
          <div key={hour} className={styles.hour}>
            <span className={styles.axis}>{clockText({ hour, minute: 0 })}</span>
          </div>
        ))}
        <OneByOne>
          {columns.map(column => (
            <div key={column} className={styles.column} style={{ '--column': column } as CSSProperties}>
              {placedItems(timed, today + column).map(({ item, minutes, lane, laneCount }) => (
                <Press
                  key={item.key}
                  target={item.target}
                  className={itemClass(styles.item, item)}
                  style={{
                    ...colorOf(item),
                    top: `calc(${share(item.start - startMinute)} + 1px)`,
                    height: `calc(${share(minutes)} - 2px)`,
                    left: `calc(${(100 * lane) / laneCount}% + 2px)`,
                    width: `calc(${100 / laneCount}% - 4px)`,
                  }}
                >
                  <b className={styles.title}>{item.title}</b>
                  <span className={styles.time}>{item.time}</span>
                </Press>
              ))}
            </div>
          ))}
        </OneByOne>
      </div>
    </div>
  );

  // Turns minutes into a share of the whole height: in a range from 480 to 900, a start at 570
  // lies 100 * 90 / 420, about 21.4%, below the top. Being a function declaration, it can be used
  // above, before the return.
  function share(minutes: number): string {
    return `${(100 * minutes) / (endMinute - startMinute)}%`;
  }
}

/** The hour at which the list begins: the one before now or, if that is later, the first that still has something. */
function firstHourInSight(timed: readonly WidgetTimedItem[], hour: number): number {
  // At hour 10, an item that ended at 570 is dropped, and one from 660 to 750 gives 11, so the
  // list begins at max(9, 11) = 11. An item still running since 8 gives 8, and the hour before now
  // wins. Items of the three days count by their time of day alone. With nothing left, 0 lets the
  // hour before now decide.
  const next = timed.filter(({ end }) => end > 60 * hour).map(({ start }) => Math.floor(start / 60));
  return Math.max(hour - 1, next.length > 0 ? Math.min(...next) : 0);
}

function placedItems(timed: readonly WidgetTimedItem[], day: number) {
  // An item from 600 to 610 is placed as if it lasted until 620. Neighbours are thus worked out
  // from the length that is drawn, and a short item does not lie over one that starts at 615.
  return placeSideBySide(
    timed
      .filter(item => item.day === day)
      .map(item => ({ item, from: item.start, minutes: Math.max(item.end - item.start, leastMinutes) })),
  );
}
