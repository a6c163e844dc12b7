import { ValueNotifier } from '../../base/change/change_notifier.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { CalendarViewControl } from '../page/calendar_view.ts';

/** To a date, to the present hour, or so many pages on. */
type GridMove = { readonly to: DateTime | 'now' } | { readonly by: number };

/** Where a grid of hours stands, as far as the page around has a say in it. */
export class TimeGridControl implements CalendarViewControl {
  /** What the grid has still to do; once it is shown it does it. */
  readonly move = new ValueNotifier<GridMove | null>(null);

  showsDay = (_day: DateTime) => false;

  constructor(
    date: DateTime,
    /** So many days are in sight. */
    readonly dayCount: number,
  ) {
    this.showDate(date);
  }

  takeMove(): GridMove | null {
    const { value } = this.move;
    this.move.value = null;
    return value;
  }

  showDate(date: DateTime): void {
    this.move.value = { to: date };
  }

  showNow(): void {
    this.move.value = { to: 'now' };
  }

  showPrevious(): void {
    this.move.value = { by: -1 };
  }

  showNext(): void {
    this.move.value = { by: 1 };
  }
}
