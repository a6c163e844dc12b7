import { PageKey } from '../../app_state/page_opener.ts';
import type { LuckyDaySearchProps } from './lucky_day_search.ts';

/** The page with the days that suit an activity. */
export const luckyDaySearchPageKey = new PageKey<LuckyDaySearchProps>('auspicious_days');
