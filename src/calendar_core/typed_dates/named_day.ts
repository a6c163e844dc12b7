import type { DateTime } from '../../base/time/date_time.ts';
import type { SpecialDateData } from '../recurrence/special_date_data.ts';

export interface NamedDay {
  readonly date: DateTime;
  /** The last day of a stretch such as 6月3日-5日. */
  readonly last?: DateTime;
  /** The lunar date for what returns on this day of the lunar calendar. */
  readonly specialData?: SpecialDateData;
  /** Whether the day is only spoken about: that of 报销3月5日的打车费 is over, and tells what, not when. */
  readonly isMentioned?: boolean;
}

export interface DayContext {
  /** The day that 今天 means. */
  readonly today: DateTime;
  /** The first day that 周三 or 5号 may mean: today, or the first day of a stretch that ends there. */
  readonly from: DateTime;
}
