import type { DateTime } from '../../base/time/date_time.ts';

/** One way to lengthen a holiday: a stretch of free days, and the workdays in it that cost leave. */
export interface LeavePlan {
  readonly leaveDays: number;
  readonly totalDays: number;
  /** Free days that are gained beyond the holiday and the days of leave. */
  readonly extraFreeDays: number;
  readonly start: DateTime;
  readonly end: DateTime;
  readonly leaveDates: readonly DateTime[];
}

/** How leave can lengthen a public holiday, as the card and the guide show it. */
export interface LeavePlanData {
  readonly holidayName: string;
  readonly holidayStart: DateTime;
  readonly holidayEnd: DateTime;
  readonly holidayDays: number;
  /** The ways to do so. Each needs more leave and gives more days than the one before. */
  readonly plans: readonly LeavePlan[];
  readonly makeupWorkdays: readonly DateTime[];
}
