import type { DateTime } from '../../base/time/date_time.ts';

/** The sign of each month's first days, and the day on which the next one begins. */
const constellations = [
  ['摩羯座', 20],
  ['水瓶座', 19],
  ['双鱼座', 21],
  ['白羊座', 20],
  ['金牛座', 21],
  ['双子座', 22],
  ['巨蟹座', 23],
  ['狮子座', 23],
  ['处女座', 23],
  ['天秤座', 24],
  ['天蝎座', 23],
  ['射手座', 22],
] as const;

export function constellationOf({ month, day }: DateTime): string {
  const [, nextBegins = 0] = constellations[month - 1] ?? [];
  const [name = ''] = constellations[(month - (day < nextBegins ? 1 : 0)) % 12] ?? [];
  return name;
}
