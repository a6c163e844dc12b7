import { ValueNotifier } from '../../base/change/change_notifier.ts';
import type { DateTime } from '../../base/time/date_time.ts';

/** To a date, or so many months on. */
export type MonthMove = { readonly to: DateTime } | { readonly by: number };

/** Which month a `MonthView` shows. Belongs to the state of the page that has the view. */
export class MonthController {
  /** The 1st of the month that fills most of the view. */
  readonly month: ValueNotifier<DateTime>;
  /** What the view has to do next. It takes this away again. */
  readonly move: ValueNotifier<MonthMove | null>;

  constructor(date: DateTime) {
    this.month = new ValueNotifier(date.with({ day: 1 }).date);
    this.move = new ValueNotifier<MonthMove | null>({ to: date });
  }

  /** Brings the week of a date well into sight. */
  showDate(date: DateTime): void {
    this.move.value = { to: date };
  }

  showNext(): void {
    this.move.value = { by: 1 };
  }

  showPrevious(): void {
    this.move.value = { by: -1 };
  }
}
