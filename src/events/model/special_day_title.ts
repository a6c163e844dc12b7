import type { DateTime } from '../../base/time/date_time.ts';
import { lunarYearOf } from '../../calendar_core/lunar/lunar_year_of.ts';
import type { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';

/** The title as it is shown: 妈妈24岁生日, 妈妈的生日, 结婚5周年纪念日. */
export function specialDayTitle(
  title: string,
  data: SpecialDateData | null,
  date: DateTime | null,
  currentYear: number,
): string {
  if (data?.type !== 'birthday' && data?.type !== 'anniversary') return title;
  const isCounted = data.hasKnownOriginYear(currentYear);
  const years = isCounted ? yearOf(data, date, currentYear) - data.originYear : 0;
  const name = specialDayName(title, data.type);
  // Without the space, Vivian35 would be one word, and 宝宝2 would turn 23 instead of three.
  const count = (/[\p{Script=Latin}\d]$/u.test(name) ? ' ' : '') + years;
  if (data.type === 'anniversary') return `${name}${years < 1 ? '' : `${count}周年`}纪念日`;
  if (!isCounted) return /(^|的)生日$/.test(title) ? title : `${title.replace(/生日$/, '')}的生日`;
  return years < 1 ? `${name}出生日` : `${name}${count}岁生日`;
}

/**
 * The name in a title: whose birthday it is, or of what the anniversary. Many write 结婚纪念日, 登顶纪念 or 结婚5周年, and the
 * user's own birthday is called 小明生日 or 我的生日.
 */
export function specialDayName(title: string, type: 'birthday' | 'anniversary'): string {
  return title.replace(type === 'birthday' ? /(?<!^我)的?生日$/ : /(?:\d*周年)?(?:纪念日?|(?<=周年))$/, '');
}

/** The year of an occurrence. A lunar day in January still belongs to the year in which its lunar year began. */
function yearOf(data: SpecialDateData, date: DateTime | null, currentYear: number): number {
  if (!date) return currentYear;
  return data.isLunar ? lunarYearOf(date) : date.year;
}
