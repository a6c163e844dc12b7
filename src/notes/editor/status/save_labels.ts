/*
 * Turns the time of the last save into the status texts of a note. Under a day the wording counts
 * elapsed time; from then on it gives the date and clock time.
 */
import type { DateTime } from '../../../base/time/date_time.ts';
import { clockText, dateText, monthDayText } from '../../../calendar_core/days/date_texts.ts';

const [second, minute, hour, day] = [1_000, 60_000, 3_600_000, 86_400_000];

/** Says when the note was last saved; `savedAt` is null when it never was. */
export function saveStateLabel(savedAt: DateTime | null, now: number): string {
  if (!savedAt) return '未保存';
  // In milliseconds, rounded down below: 3,599,000 / 60,000 is 59.98 and reads as 59 minutes. A
  // `now` before the save is negative and falls into the first case.
  const elapsed = now - savedAt.instant;
  if (elapsed < 10 * second) return '刚刚保存';
  if (elapsed < minute) return `${Math.floor(elapsed / second)}秒前保存`;
  if (elapsed < hour) return `${Math.floor(elapsed / minute)}分钟前保存`;
  if (elapsed < day) return `${Math.floor(elapsed / hour)}小时前保存`;
  const time = savedAt.toDeviceTime();
  return `${monthDayText(time)} ${clockText(time)}`;
}

export function lastEditedLabel(savedAt: DateTime | null): string {
  if (!savedAt) return '尚未保存';
  const time = savedAt.toDeviceTime();
  return `上次编辑：${dateText(time)} ${clockText(time)}`;
}
