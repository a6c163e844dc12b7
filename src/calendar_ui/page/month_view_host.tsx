/*
 * Registers the month view and fits the props shared by the calendar's views to those of
 * `MonthView`. The controller made by `createControl` comes back to the host as `control`.
 */
import CalendarViewMonthRounded from '@mui/icons-material/CalendarViewMonthRounded';
import { useMemo } from 'react';
import type { MonthPageOptions } from '../../month_grid/grid/month_page_options.ts';
import { MonthController } from '../../month_grid/months/month_controller.ts';
import { MonthView } from '../../month_grid/months/month_view.tsx';
import { type CalendarViewProps, registerView } from './registered_view.tsx';

export const monthView = registerView({
  id: 'month',
  label: '月',
  icon: CalendarViewMonthRounded,
  createControl: date => new MonthController(date),
  View: MonthViewHost,
});

function MonthViewHost(props: CalendarViewProps<MonthController>) {
  const { control, selection, filter, actions, embedded, minMonthHeight } = props;
  // Stays the same object as long as `filter` does, so a render for another reason does not hand
  // `MonthView` new options.
  const options = useMemo<MonthPageOptions>(() => ({ filter }), [filter]);
  return (
    <MonthView
      months={control}
      selection={selection}
      options={options}
      actions={actions}
      minMonthHeight={minMonthHeight}
      snapToMonth={!embedded}
    />
  );
}
