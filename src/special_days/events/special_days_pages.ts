import { PageKey } from '../../app_state/page_opener.ts';
import type { SpecialDayKind } from '../form/special_day_kind.ts';

/** 生日, 纪念日, 倒数日: the lists of all three, beginning with this one. */
export const specialDaysPageKey = new PageKey<SpecialDayKind>('special_days');
/** One of them to read. Its id, or that of one of its days or milestones. */
export const specialDayPageKey = new PageKey<string>('special_day');
