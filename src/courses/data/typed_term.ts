import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { readTermDay } from '../../calendar_core/typed_dates/read_phrases.ts';
import { courseManagerKey } from './course_manager.ts';

const byWeeks = /第.{1,3}(?:周|星期|礼拜)|[单双]周/;

/** The day from which 第8周周三 counts in a title, by the term that it names or that holds today. */
export function firstWeekOf(services: Services, text: string): DateTime | null {
  return services.find(courseManagerKey)?.termsMeant({ words: text })[0]?.firstWeekStart ?? null;
}

/** The title with the date in place of 第8周周三, for readers that know of no term. */
export function withTermDates(services: Services, text: string): string {
  const firstWeek = firstWeekOf(services, text);
  const { start, end, days } = (firstWeek && readTermDay(text, firstWeek)) ?? {};
  const date = days?.date;
  if (!date) return text;
  const { today } = services.get(deviceKey).clock;
  // Without a year, 1月15日和1月22日 are read as two days; with one they are not.
  const isNext = !date.isBefore(today) && date.isBefore(today.addDays(365));
  const day = `${isNext ? '' : `${date.year}年`}${date.month}月${date.day}日`;
  return text.slice(0, start) + day + withTermDates(services, text.slice(end));
}

/** The name of the term whose weeks are taken, where others run beside it and the title does not say which is meant. */
export function guessedTerm(services: Services, text: string): string | null {
  if (!byWeeks.test(text)) return null;
  const [term, ...others] = services.find(courseManagerKey)?.termsMeant({ words: text }) ?? [];
  if (!term) return null;
  return others.some(other => !other.firstWeekStart.isSameDay(term.firstWeekStart)) ? term.name : null;
}
