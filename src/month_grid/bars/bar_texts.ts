import { ClockTime } from '../../base/time/clock_time.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { daysOfSpan } from '../../events/range/item_days.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import type { PlacedBar } from './bar_layout.ts';

interface BarTexts {
  readonly title: string;
  /** Empty where the bar tells none. */
  readonly time: string;
}

/** What begins at 22:00 and lasts for days says so before its title, and at its very end when it is over. */
export function barTexts({ entry, dayCount, beginsEarlier, endsLater }: PlacedBar): BarTexts {
  const { title, start, end, allDay } = entry;
  if (allDay) return { title, time: '' };
  if (dayCount === 1 && !beginsEarlier && !endsLater) return { title, time: clockText(start) };
  return {
    title: beginsEarlier ? title : `${clockText(start)} ${title}`,
    time: endsLater || !end ? '' : clockText(end),
  };
}

/** For those who do not see the bar: "待办，已完成，买菜，7月3日 18:00". */
export function barLabel({ title, start, end, allDay, kind, completed }: ViewEntry): string {
  const { first, last } = daysOfSpan({ start, end, allDay });
  const times = [start, ...(end && last > first ? [end] : [])];
  return [
    ...(kind === 'todo' ? ['待办', completed ? '已完成' : '未完成'] : []),
    title,
    times.map(time => (allDay ? dayText(time) : `${dayText(time)} ${clockText(time)}`)).join('至'),
  ].join('，');
}

/** "7月3日还有2项" */
export function hiddenLabel(epochDay: number, count: number): string {
  return `${dayText(DateTime.ofEpochDay(epochDay))}还有${count}项`;
}

function dayText({ month, day }: DateTime): string {
  return `${month}月${day}日`;
}

function clockText({ hour, minute }: DateTime): string {
  return String(new ClockTime(hour, minute));
}
