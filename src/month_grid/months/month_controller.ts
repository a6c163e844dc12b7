import { ValueNotifier } from '../../base/change/change_notifier.ts';
import type { DateTime } from '../../base/time/date_time.ts';

/** A move to the month of a date, or by so many months. */
export type MonthMove = { readonly to: DateTime } | { readonly by: number };

/** Which month a `MonthView` shows. Belongs to the state of the page that has the view. */
export class MonthController {
  /** The 1st of the month that fills most of the view. */
  readonly month: ValueNotifier<DateTime>;
  /** The move that a view has still to make; the next view that is shown makes it. */
  readonly move: ValueNotifier<MonthMove | null>;

  /** Whether a day is in sight. The view replaces this function. */
  showsDay = (_day: DateTime) => false;

  constructor(date: DateTime) {
    this.month = new ValueNotifier(date.with({ day: 1 }).date);
    this.move = new ValueNotifier<MonthMove | null>({ to: date });
  }

  /** Brings the week of a date well into sight. */
  showDate(date: DateTime): void {
    this.move.value = { to: date };
  }

  takeMove(): MonthMove | null {
    const { value } = this.move;
    this.move.value = null;
    return value;
  }

  showNext(): void {
    this.move.value = { by: 1 };
  }

  showPrevious(): void {
    this.move.value = { by: -1 };
  }
}
