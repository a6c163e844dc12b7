/*
 * Turns a day of a compact calendar into the class names, spoken name and content of its table
 * cell. The calendar state supplies labels, today and the selection, while the optional heat adds
 * a tint by how much there is on the day. Nothing is kept between calls, so the result follows
 * from the arguments and the present state alone.
 */
import type { CSSProperties } from 'react';
import type { DateTime } from '../../base/time/date_time.ts';
import { Spoken } from '../../ui_common/cards/spoken.tsx';
import { type Color, contrastOn, cssColor, layOver, withOpacity } from '../../ui_common/look/color.ts';
import styles from './compact_day.module.css';
import type { CompactMonthCalendarState } from './compact_month_calendar.ts';
import { dayName } from './day_name.ts';
import type { DayFace } from './day_table.tsx';

export interface DayHeat {
  /** How much there is on a day, by its `epochDay`. */
  readonly counts: ReadonlyMap<number, number>;
  readonly color: Color;
  /** On which the days lie. */
  readonly background: Color;
}

/** The number alone, with marks by colours and lines. */
export function compactDay(
  state: CompactMonthCalendarState,
  day: DateTime,
  isInMonth: boolean,
  heat: DayHeat | null,
): DayFace {
  const info = state.labels.forDate(day);
  const isToday = day.isSameDay(state.today);
  const isSelected = state.isSelected(day);
  // A day without a lunar date counts as no first day, so neither lunar mark applies to it.
  const isFirstOfLunarMonth = info.lunarDate?.day === 1;
  const looks = {
    adjacent: !isInMonth,
    today: isToday,
    workday: info.badge === '班',
    dayOff: info.badge === '休',
    selected: isSelected,
    afterSelected: isSelected && state.isSelected(day.addDays(-1)),
    beforeSelected: isSelected && state.isSelected(day.addDays(1)),
    lunarMonth: isFirstOfLunarMonth,
    lunarYear: isFirstOfLunarMonth && info.lunarDate.month === 1,
  };
  // Days of adjacent months and days missing from the map both come out as 0.
  const count = (isInMonth && heat?.counts.get(day.epochDay)) || 0;
  // Today and selected days go without a tint, but their count is still put into the spoken text.
  const tint = heat && count > 0 && !isToday && !isSelected ? heatStyle(heat, count) : undefined;
  const number = (
    <span className={styles.number} style={tint}>
      {day.day}
    </span>
  );
  return {
    className: namesOf(looks),
    name: dayName(info),
    isSelected,
    isToday,
    content: count > 0 ? <Spoken as={`${day.day}日，${count}次`}>{number}</Spoken> : number,
  };
}

function namesOf(looks: Readonly<Record<string, boolean>>): string {
  // Looks that do not apply give false, and those without a class in the stylesheet give
  // undefined; the filter drops both.
  const names = Object.entries(looks).map(([name, applies]) => applies && styles[name]);
  return names.filter(Boolean).join(' ');
}

function heatStyle({ color, background }: DayHeat, count: number): CSSProperties {
  // One entry gives an opacity of 0.2, three give 0.6, and from four on it stays at 0.8.
  const tint = withOpacity(color, Math.min(count * 0.2, 0.8));
  // The tint is translucent, so the text has to contrast with what is seen: the tint laid over the
  // background.
  const text = contrastOn(layOver(tint, background));
  // The cast is needed because `CSSProperties` does not know custom properties such as `--tint`.
  return { '--tint': cssColor(tint), color: cssColor(text) } as CSSProperties;
}
