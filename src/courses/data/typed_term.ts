import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { courseManagerKey } from './course_manager.ts';

const byWeeks = /第.{1,3}(?:周|星期|礼拜)|[单双]周/;

/** From which 第8周周三 counts in a title: the term that it names, or that holds today. */
export function firstWeekOf(services: Services, text: string): DateTime | null {
  return services.find(courseManagerKey)?.termsMeant({ words: text })[0]?.firstWeekStart ?? null;
}

/** The name of that term, where others run beside it and the title does not say which is meant. */
export function guessedTerm(services: Services, text: string): string | null {
  if (!byWeeks.test(text)) return null;
  const [term, ...others] = services.find(courseManagerKey)?.termsMeant({ words: text }) ?? [];
  if (!term) return null;
  return others.some(other => !other.firstWeekStart.isSameDay(term.firstWeekStart)) ? term.name : null;
}
