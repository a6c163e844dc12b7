import { ValueNotifier } from '../../base/change/change_notifier.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { CalendarViewControl } from '../page/calendar_view.ts';

/** Where a grid is to go: to a date, to the present hour, or so many pages on. */
type GridMove = { readonly to: DateTime | 'now' } | { readonly by: number };

/** Lets the page around move a grid of hours. */
export class TimeGridControl implements CalendarViewControl {
  /** The move that the grid has still to make. A hidden grid makes it when it is shown. */
  readonly move = new ValueNotifier<GridMove | null>(null);

  showsDay = (_day: DateTime) => false;

  constructor(
    date: DateTime,
    /** How many days are in sight. */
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
