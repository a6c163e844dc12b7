import type { Clock } from '../base/time/clock.ts';
import { DateTime } from '../base/time/date_time.ts';
import type { HttpResponse } from './http.ts';

const months = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'];

/** How many milliseconds a server asks to wait before the next request; null when it does not say. */
export function retryAfter({ headers }: Pick<HttpResponse, 'headers'>, { instant }: Clock): number | null {
  const [text = ''] = headers.get('retry-after') ?? [];
  if (/^\s*\d+\s*$/.test(text)) return Number(text) * 1000;
  const [, day, month = '', year, ...time] =
    /(\d\d) (\w{3}) (\d{4}) (\d\d):(\d\d):(\d\d) GMT/.exec(text) ?? [];
  if (!day) return null;
  const [hour, minute, second] = time.map(Number);
  const end = DateTime.utc(Number(year), months.indexOf(month) + 1, Number(day), hour, minute, second);
  return end.instant > instant ? end.instant - instant : null;
}
