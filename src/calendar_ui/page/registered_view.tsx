import type { ComponentType } from 'react';
import type { CalendarView } from '../../app_state/enumerations.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { AgendaFilter } from '../../events/range/agenda_filter.ts';
import type { DaySelection } from '../../month_grid/grid/day_selection.ts';
import type { MonthPageActions } from '../../month_grid/grid/month_page_options.ts';
import type { SegmentIcon } from '../../ui_common/segments/segment.tsx';
import type { CalendarViewControl, CalendarViewKind } from './calendar_view.ts';

export interface CalendarViewProps<Control extends CalendarViewControl = CalendarViewControl> {
  readonly control: Control;
  /** The chosen day, which is the page's date. */
  readonly selection: DaySelection;
  /** The filter for everything that is asked of `AgendaItems`. The same object until it changes. */
  readonly filter: AgendaFilter;
  /** What presses do. They are called after `selection` has changed. The same object until it changes. */
  readonly actions: MonthPageActions;
  /** Shows the chosen day in another view. */
  readonly selectView: (view: CalendarView) => void;
  /** Whether the calendar is part of another page, with services of its own. */
  readonly embedded: boolean;
  readonly minMonthHeight: number;
}

export interface RegisteredView extends CalendarViewKind {
  readonly label: string;
  readonly icon: SegmentIcon;
  readonly View: ComponentType<CalendarViewProps>;
  /** Fetches the view's file ahead, for a start in this view. */
  readonly fetchView?: () => Promise<unknown>;
}

interface ViewForm<Control extends CalendarViewControl>
  extends Omit<RegisteredView, 'View' | 'createControl'> {
  readonly createControl: (date: DateTime, selection: DaySelection) => Control;
  readonly View: ComponentType<CalendarViewProps<Control>>;
}

/** Registers a view, which always gets the control that was made for it. */
export function registerView<Control extends CalendarViewControl>({
  View,
  ...form
}: ViewForm<Control>): RegisteredView {
  return { ...form, View: View as ComponentType<CalendarViewProps> };
}
