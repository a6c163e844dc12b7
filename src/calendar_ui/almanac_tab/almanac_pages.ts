import { PageKey } from '../../app_state/page_opener.ts';
import type { DateTime } from '../../base/time/date_time.ts';

/** 黄历详情 of a day. */
export const almanacDetailPageKey = new PageKey<DateTime>('almanac_detail');

/** 择吉日: the days that suit an undertaking, from the given day on, or from today. */
export const luckyDaysPageKey = new PageKey<DateTime | null>('auspicious');

/** 日期计算 */
export const dateCalculatorPageKey = new PageKey('date_calc');
