/*
 * Lays out the months of a year in their large form. One YearDaysState for the year and filter is
 * held here and handed to the drawn months, so they share its labels and marks. The days of a
 * month wait until isDrawn allows them.
 */
import { useContext } from 'react';
import type { DateTime } from '../../base/time/date_time.ts';
import type { AgendaFilter } from '../../events/range/agenda_filter.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { monthsOfYear } from './months_of_year.ts';
import { YearDaysState } from './year_days.ts';
import { YearMiniMonth } from './year_mini_month.tsx';
import { YearMonthCell } from './year_month_cell.tsx';

interface LargeMonthsProps {
  readonly year: number;
  readonly filter: AgendaFilter;
  /**
   * Takes the month number, 1 to 12. Until it returns true, the cell has its title and can be
   * pressed, but holds no table.
   */
  readonly isDrawn: (month: number) => boolean;
  readonly openMonth: (month: DateTime) => void;
}

/** The months of a year in a window where their days have room for lunar days or marks. */
export function LargeMonths({ year, filter, isDrawn, openMonth }: LargeMonthsProps) {
  const services = useContext(ServicesContext);
  const days = useViewState(YearDaysState, { services, year, filter });
  return monthsOfYear(year).map((month: DateTime) => (
    <YearMonthCell key={month.month} month={month} onOpen={openMonth}>
      {isDrawn(month.month) && <YearMiniMonth month={month} days={days} />}
    </YearMonthCell>
  ));
}
