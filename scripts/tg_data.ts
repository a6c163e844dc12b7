import { DateTime } from '../src/base/time/date_time.ts';
import { CalendarEvent } from '../src/events/model/calendar_event.ts';
import { SystemClock } from '../src/base/time/clock.ts';
const cats = ['work', 'family', 'personal', 'none'];
const titles = ['产品周会', '和爸妈吃饭', '季度目标评审与预算', 'Design review', '游泳', '接孩子放学', '读书会', '客户拜访'];
export const monday = (() => { const t = new SystemClock().today; return t.addDays(1 - t.weekday); })();
const ev = (n: number, day: DateTime, from: number, minutes: number, extra = {}) => new CalendarEvent({ id: `e${n}`, title: titles[n % titles.length]!, categoryId: `default_category_${cats[n % 4]}`, start: day.with({ minute: from }), end: day.with({ minute: from + minutes }), location: n % 3 ? null : '三楼会议室', ...extra });
/** 2, 5, 12 side by side, quarters, all-day rows of one and ten. */
export function lookEvents() {
  let n = 0; const list: CalendarEvent[] = [];
  for (const [d, count] of [[0, 2], [1, 5], [2, 12]] as const) for (let i = 0; i < count; i++) list.push(ev(n++, monday.addDays(d), 14 * 60 + i * 5, 90));
  for (let i = 0; i < 8; i++) list.push(ev(n++, monday.addDays(3), 13 * 60 + i * 15, 15));
  for (let i = 0; i < 8; i++) list.push(ev(n++, monday.addDays(3), 16 * 60 + i * 30, 30));
  list.push(ev(n++, monday.addDays(4), 22 * 60, 240));
  list.push(ev(n++, monday.addDays(5), 14 * 60, 0));
  list.push(ev(n++, monday.addDays(0), 0, 0, { allDay: true }));
  for (let i = 0; i < 10; i++) list.push(ev(n++, monday.addDays(5), 0, 0, { allDay: true }));
  list.push(ev(n++, monday.addDays(2), 0, 0, { allDay: true, end: monday.addDays(4) }));
  list.push(ev(n++, monday.addDays(6), 9 * 60, 50 * 60));
  return list;
}
/** 50 a day, 200 days. */
export function busyEvents() {
  return Array.from({ length: 10000 }, (_, n) => ev(n, monday.addDays(Math.floor(n / 50) - 100), n % 50 < 3 ? 0 : 7 * 60 + (n % 50) * 18, 45, n % 50 < 3 ? { allDay: true } : {}));
}
