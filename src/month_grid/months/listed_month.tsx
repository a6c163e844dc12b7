import { memo, useDeferredValue, useMemo } from 'react';
import type { DaySelection } from '../grid/day_selection.ts';
import { MonthPage } from '../grid/month_page.tsx';
import type { MonthPageActions, MonthPageOptions } from '../grid/month_page_options.ts';
import { firstOfMonthSince1900 } from '../month_geometry.ts';

export interface ListedMonthProps {
  readonly index: number;
  readonly width: number;
  readonly height: number;
  readonly selection: DaySelection;
  readonly options?: MonthPageOptions | undefined;
  readonly actions?: MonthPageActions | undefined;
}

/** Shows its days at once and what is on them a moment later, so that no frame has to wait for both. */
export const ListedMonth = memo(function ListedMonth({ index, options, ...props }: ListedMonthProps) {
  const month = useMemo(() => firstOfMonthSince1900(index), [index]);
  const showsItems = useDeferredValue(options?.showsItems, false);
  const shownOptions = useMemo(() => ({ ...options, showsItems }), [options, showsItems]);
  return <MonthPage {...props} month={month} options={shownOptions} />;
});
