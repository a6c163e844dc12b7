import { DateTime } from '../../base/time/date_time.ts';
import type { ZoneRules } from '../../base/time/zone_rules.ts';
import { momentIn } from '../../platform/reminded_times.ts';
import type { PlannedReminder, RemindedTime, ReminderPlan } from '../../platform/reminders.ts';
import { clockText, dayText } from '../days/date_texts.ts';
import { nearDayWord, relativeDayWord } from '../days/relative_day_word.ts';

const minuteMs = 60_000;
/** How near the beginning must be for a reminder to tell the time left. Further away, the day says it better. */
const nearMinutes = 12 * 60;
/** How many missed reminders one notice names: desktops show few lines. */
const mostMissed = 3;

/**
 * What a reminder says below its title, wherever it is told: "今天 11:00 · 三楼会议室" and "10分钟后开始". It is worked out in
 * the moment of telling, as it may come late or was put off.
 */
export function reminderLines(
  { body, begin }: Pick<PlannedReminder, 'body' | 'begin'>,
  now: number,
  zone: ZoneRules,
): readonly string[] {
  const time = begin && beginText(begin, now, zone);
  const distance = begin && distanceText(begin, now, zone);
  const place = begin ? body.replace(/\s+/g, ' ') : body;
  return [[time, place.trim()].filter(Boolean).join(' · '), distance ?? ''].filter(line => line !== '');
}

/** What the ids of all reminders of a series have in common, also for days that were changed alone. */
export function seriesOf({ id }: Pick<PlannedReminder, 'id'>): string {
  // An id ends with the time and with which of its reminders it is. A day that was changed alone has its date before
  // them.
  return id.replace(/\|[^|]*\|[^|]*$/, '').replace(/\d{4}-\d{2}-\d{2}$/, '');
}

/**
 * One notice for all that was missed together. What comes once stands before what comes again, the newest first, and a
 * series is named once.
 */
export function missedNotice(
  reminders: readonly PlannedReminder[],
  plan: ReminderPlan | null,
  now: number,
  zone: ZoneRules,
): { readonly title: string; readonly body: string } {
  const newest = new Map(reminders.map(reminder => [seriesOf(reminder), reminder]));
  const repeated = new Set(plan?.reminders.flatMap(entry => (entry.days ? seriesOf(entry) : [])));
  const lines = reminders
    .filter(reminder => newest.get(seriesOf(reminder)) === reminder)
    .toReversed()
    .sort((a, b) => Number(repeated.has(seriesOf(a))) - Number(repeated.has(seriesOf(b))))
    .map(({ title, begin }) => [title, begin && beginText(begin, now, zone)].filter(Boolean).join(' · '));
  const more = lines.length > mostMissed ? [`等 ${lines.length} 条`] : [];
  return { title: '错过的提醒', body: [...lines.slice(0, mostMissed), ...more].join('\n') };
}

/** When something begins: "今天 11:00", or the day alone: "6月25日 周四". */
export function beginText(begin: RemindedTime, now: number, zone: ZoneRules): string {
  const start = momentIn(zone, begin);
  const day = nearDayWord(start.daysSince(DateTime.inZone(now, zone))) ?? dayText(start);
  return begin.isAllDay ? day : `${day} ${clockText(start)}`;
}

/** How far away it is: "10分钟后开始", "7天后". Empty where the day says enough. */
function distanceText(begin: RemindedTime, now: number, zone: ZoneRules): string {
  const start = momentIn(zone, begin);
  const days = start.daysSince(DateTime.inZone(now, zone));
  if (days > 0 && !nearDayWord(days)) return relativeDayWord(days);
  const [point, word] = begin.isEnd ? [begin.length ?? 0, '结束'] : [0, '开始'];
  const minutes = Math.round((start.instant + point - now) / minuteMs);
  if (begin.isAllDay || Math.abs(minutes) >= nearMinutes) return '';
  if (minutes === 0) return `现在${word}`;
  return amountText(Math.abs(minutes)) + (minutes > 0 ? '后' : '前') + word;
}

/** "10分钟", "1小时30分钟" */
function amountText(minutes: number): string {
  const [hours, rest] = [Math.floor(minutes / 60), minutes % 60];
  return (hours > 0 ? `${hours}小时` : '') + (rest > 0 ? `${rest}分钟` : '');
}
