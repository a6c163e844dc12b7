import { textHash } from '../../base/text/text_hash.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { CalendarItem } from '../model/calendar_item.ts';

// What a series gives away, a day that is changed alone or its later part, is an item of its own. Its id tells where it
// comes from, so that what the user has said about a day still counts for it, and so that two devices which have both
// given away the same day find that out.

const ownPart = /~[0-9a-f]{12}$/;
const date = /__\d{4}-\d{2}-\d{2}$/;
/** So many digits at the end of such an id tell two apart that come from the same day. */
const ownDigits = 6;

/** An id for what takes the place of an event in another account. */
export function idFromSeries(seriesId: string): string {
  return `${familyOf(seriesId)}~${crypto.randomUUID().slice(-12)}`;
}

/** An id for what leaves a series on one of its days. */
export function idFromDay(series: Pick<CalendarItem, 'id' | 'start'>, day: DateTime): string {
  return originOf(series, day) + crypto.randomUUID().slice(-ownDigits);
}

/** The beginning of all ids that leave a series on this day. Once the series has moved, its days are others. */
export function originOf({ id, start }: Pick<CalendarItem, 'id' | 'start'>, day: DateTime): string {
  const place = textHash(`${id} ${start?.formatDateKey()} ${day.formatDateKey()}`) >>> 8;
  return `${familyOf(id)}~${place.toString(16).padStart(6, '0')}`;
}

/**
 * The beginning that an id shares with all that has left the series on the same day, on whichever device. In ids of
 * earlier versions it says nothing.
 */
export function originIn(id: string): string | null {
  return ownPart.test(id) ? id.slice(0, -ownDigits) : null;
}

/** What the ids of a series, of its days and of all that has left it have in common. */
export function familyOf(id: string): string {
  return id.replace(date, '').replace(ownPart, '');
}
