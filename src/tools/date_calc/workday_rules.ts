import type { DateTime } from '../../base/time/date_time.ts';
import type { StatutoryDayTable } from '../../calendar_core/days/statutory_day_table.ts';
import type { StatutoryDayMark, WorkStateSnapshot } from '../../calendar_core/days/work_state_snapshot.ts';

/**
 * Tells which days are workdays. For newer days off there is a new object, so that whoever counts with it counts again.
 */
export class WorkdayRules {
  private readonly snapshot: WorkStateSnapshot;
  private readonly publishedYears: ReadonlySet<number>;

  constructor(
    private readonly table: StatutoryDayTable,
    /** Whether announced days off and make-up workdays count, not only Monday to Friday. */
    readonly adjusted: boolean,
  ) {
    this.snapshot = table.snapshot;
    this.publishedYears = new Set([...this.snapshot.days.keys()].map(day => Number(day.slice(0, 4))));
  }

  get isOutdated(): boolean {
    return this.snapshot !== this.table.snapshot;
  }

  get label(): string {
    return workdayRuleLabel(this.adjusted);
  }

  /** The name of the rules for texts that leave the app. */
  get fullText(): string {
    return this.adjusted ? `${this.label}，${unpublishedNote}` : this.label;
  }

  dayMarkOf(date: DateTime): StatutoryDayMark | '' {
    return this.adjusted ? this.table.statutoryDayMark(date) : '';
  }

  isWorkday(date: DateTime): boolean {
    const mark = this.dayMarkOf(date);
    return mark === '' ? date.weekday < 6 : mark === '班';
  }

  /** Whether the days off of a year between the two days are not known, so that Monday to Friday count there. */
  isUnpublished(a: DateTime, b: DateTime): boolean {
    if (!this.adjusted) return false;
    const first = Math.min(a.year, b.year);
    const years = Array.from({ length: Math.abs(a.year - b.year) + 1 }, (_, index) => first + index);
    return years.some(year => !this.publishedYears.has(year));
  }
}

export const unpublishedNote = '未配置日期按周一至周五';

export function workdayRuleLabel(adjusted: boolean): string {
  return adjusted ? '中国大陆调休' : '周一至周五';
}
