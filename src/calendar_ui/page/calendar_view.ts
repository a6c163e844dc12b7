import type { CalendarView } from '../../app_state/enumerations.ts';
import type { Listenable } from '../../base/change/change_notifier.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { DaySelection } from '../../month_grid/grid/day_selection.ts';

/** What the page asks of a view. It belongs to the page, and is there before the view is drawn and while it is hidden. */
export interface CalendarViewControl {
  /**
   * The month for the page's title, in views where the user can move on without choosing another day. If missing, the
   * title names the month of the chosen day.
   */
  readonly month?: (Listenable & { readonly value: DateTime }) | undefined;
  /** Whether a day is in sight, and its time too where a view has hours. Set by the view once it is shown. */
  showsDay?: (day: DateTime) => boolean;
  showPrevious(): void;
  showNext(): void;
  /** Brings a day into sight, which is the chosen one by then. */
  showDate(date: DateTime): void;
  /** Brings the present hour into sight, in a view that has hours. If missing, today is shown. */
  showNow?(): void;
}

/** One of the forms in which the page shows the calendar. */
export interface CalendarViewKind {
  readonly id: CalendarView;
  /** Whether the view has the whole page to itself, since it shows all there is on its days. */
  readonly fillsPage?: boolean | undefined;
  /** Whether the view lies on both sides of a fold and keeps its days off it. */
  readonly spansFold?: boolean | undefined;
  /**
   * `selection` is the page's date and `date` its value now. A view that the user pages or scrolls takes the selection
   * along.
   */
  createControl(date: DateTime, selection: DaySelection): CalendarViewControl;
}
