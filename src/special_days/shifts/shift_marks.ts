import type { Listenable } from '../../base/change/change_notifier.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { DayMarkSource, DayMarks } from '../../month_grid/cell/day_marks.ts';
import type { ArrangeManager } from './store/arrange_manager.ts';

/** Marks in the months, for the shifts of the plan that is on the calendar. */
export class ShiftMarks implements DayMarkSource {
  constructor(private readonly plans: ArrangeManager) {}

  get changes(): Listenable {
    return this.plans.revision;
  }

  marksOf(day: DateTime): DayMarks {
    return { shift: this.plans.shiftOnActivePlan(day) ?? undefined };
  }
}
