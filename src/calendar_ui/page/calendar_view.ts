import type { CalendarView } from '../../app_state/enumerations.ts';
import type { Listenable } from '../../base/change/change_notifier.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { DaySelection } from '../../month_grid/grid/day_selection.ts';

/** What the page asks of a view. It belongs to the page, and is there before the view is drawn and while it is hidden. */
export interface CalendarViewControl {
  /** For the title, where the user can move on without choosing another day. If missing, it names the chosen day's. */
  readonly month?: (Listenable & { readonly value: DateTime }) | undefined;
  /** Whether a day is in sight, at its time where a view has hours. The view says it, once it is shown. */
  showsDay?: (day: DateTime) => boolean;
  showPrevious(): void;
  showNext(): void;
  /** Brings a day into sight. It is the chosen one by then. */
  showDate(date: DateTime): void;
  /** Brings now into sight, where a view has hours. If missing, today will do. */
  showNow?(): void;
}

/** One of the forms in which the page shows the calendar. */
export interface CalendarViewKind {
  readonly id: CalendarView;
  /** It shows all there is on its days, and gets the whole page. */
  readonly fillsPage?: boolean | undefined;
  /** Its days keep off a fold by themselves: it lies on both sides. */
  readonly spansFold?: boolean | undefined;
  /** `selection` is the page's date, `date` what it is now. A view that the user pages or scrolls takes it along. */
  createControl(date: DateTime, selection: DaySelection): CalendarViewControl;
}
