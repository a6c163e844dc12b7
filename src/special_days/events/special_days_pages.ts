import { PageKey } from '../../app_state/page_opener.ts';
import type { SpecialDayKind } from '../form/special_day_kind.ts';

/** The lists of 生日, 纪念日 and 倒数日, opened with the kind that is shown first. */
export const specialDaysPageKey = new PageKey<SpecialDayKind>('special_days');
/** A special day to read, opened with its id, or that of one of its days or milestones. */
export const specialDayPageKey = new PageKey<string>('special_day');
