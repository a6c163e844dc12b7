import type { DateTime } from '../../base/time/date_time.ts';
import { microsPerMinute } from '../../base/time/duration.ts';
import { clockText } from '../../calendar_core/days/date_texts.ts';
import { readAmountOfTime, someAmount } from '../../calendar_core/typed_dates/units_of_time.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import { nextDayItem } from '../items/meant_item.ts';
import { readSaidDates } from '../words/said_dates.ts';
import { itemsNamedExactly } from './find_meant.ts';
import { type ChatPlace, daySpokenOf, itemsSpokenOf } from './spoken_of.ts';

/** What is to be done then. Without it, the item itself is to ring. */
const toBeDone = '(?!提醒|[叫喊]我|通知|的|我|一[下声])(?<what>.{2,})$';
const before = new RegExp(
  `^(?:提醒我|记得|别忘了?)?提前(?<amount>${someAmount})(?<rings>提醒我?|[叫喊]我)?${toBeDone}`,
);
const beforeNamed = new RegExp(
  `^(?<name>.{2,}?)(?:开始)?的?(?:前(?<amount>${someAmount})|[当那]天)(?<part>早上|[上中下]午|晚上)?(?:提醒|[叫喊])我${toBeDone}`,
);

/**
 * Completes a request for something to be done some time before another item, with a day or time of its own: 提前三小时提醒我出门
 * after a flight, 打疫苗前一天晚上提醒我给孩子洗澡. Null for any other text.
 */
export function withMomentBefore(text: string, place: ChatPlace): string | null {
  const spoken = before.exec(text)?.groups;
  // A day in the sentence is the day that counts: 提前两小时提醒我明天十点去银行.
  if (spoken && readSaidDates(spoken.what ?? '', place.now).start) return null;
  if (spoken) {
    const [item, ...others] = itemsSpokenOf(place);
    const amount = readAmountOfTime(spoken.amount ?? '');
    const isTimed = item && others.length === 0 && spoken.rings && amount?.minutes;
    const day = amount?.days ? daySpokenOf(place) : null;
    const when = isTimed
      ? momentOf(item, amount.minutes)
      : day && wordsFor(day.addDays(-(amount?.days ?? 0)));
    return when ? `${when}提醒我${spoken.what}` : null;
  }
  const named = beforeNamed.exec(text)?.groups;
  const [item, ...others] = itemsNamedExactly(named?.name ?? '', { ...place, shown: [] });
  if (!named || !item || others.length > 0) return null;
  const next = nextDayItem(place.services, item);
  const amount = readAmountOfTime(named.amount ?? '');
  const day = next.deviceStart()?.addDays(-(amount?.days ?? 0));
  const when = amount?.minutes ? momentOf(next, amount.minutes) : day && wordsFor(day);
  return when ? `${when}${named.part ?? ''}提醒我${named.what}` : null;
}

/** Writes when an item begins, or some minutes before. Empty without a day. */
export function momentOf(item: AgendaItem, minutesBefore = 0): string {
  const start = item.deviceStart()?.add(-minutesBefore * microsPerMinute);
  if (!start) return '';
  return wordsFor(start) + (item.allDay ? '' : clockText(start));
}

export function wordsFor({ year, month, day }: DateTime): string {
  return `${year}年${month}月${day}日`;
}
