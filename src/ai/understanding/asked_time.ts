import type { DateTime } from '../../base/time/date_time.ts';
import { isInPartOfDay } from '../../calendar_core/typed_dates/parts_of_day.ts';
import type { RecognisedSpan } from '../../calendar_core/typed_dates/recognise_date_text.ts';
import { minuteOfDay } from '../schedule/plan_times.ts';
import { readSaidDates } from '../words/said_dates.ts';

/** The time of day that a question is about: 下午的会, 3点的会, 三点以后. */
export interface AskedTime {
  /** All words that say when. */
  readonly spans: readonly RecognisedSpan[];
  readonly isNamed: boolean;
  fits(start: DateTime | null, allDay: boolean): boolean;
}

/** Words for before or after a time. They may also begin the name: 三点前端评审 is at three. */
const sideOfTime = /(?<=点(?:半|\d{1,2}分?)?钟?|:\d\d)(?:之|以)?(?<side>[前后])(?![端台期天勤])/;

export function readAskedTime(text: string, now: DateTime): AskedTime {
  const { spans, start: said, isBareHour } = readSaidDates(text, now);
  const words = spans
    .map(span => text.slice(span.start, span.end))
    .filter(part => /[点:早晨晚夜午]/.test(part))
    .join('');
  const side = sideOfTime.exec(text)?.groups?.side;
  return {
    spans,
    isNamed: words !== '',
    fits(start, allDay) {
      if (words === '') return true;
      if (!start || allDay) return false;
      if (!/[点:\d]/.test(words)) return isInPartOfDay(start, words);
      const distance = said ? minuteOfDay(start) - minuteOfDay(said) : Number.NaN;
      if (side) return side === '前' ? distance < 0 : distance >= 0;
      // A mere hour may be in the morning or in the evening: 8点的会.
      return distance === 0 || (isBareHour && Math.abs(distance) === 12 * 60);
    },
  };
}
