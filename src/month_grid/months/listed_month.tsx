import { memo, useDeferredValue, useMemo, useState } from 'react';
import type { MonthHands } from '../by_hand/month_hands.ts';
import type { DaySelection } from '../grid/day_selection.ts';
import { MonthPage } from '../grid/month_page.tsx';
import type { MonthPageActions, MonthPageOptions } from '../grid/month_page_options.ts';
import { firstOfMonthSince1900 } from '../month_geometry.ts';
import type { MonthScroller } from './month_scroller.ts';

export interface ListedMonthProps {
  readonly index: number;
  readonly isInSight: boolean;
  readonly scroller: MonthScroller;
  readonly width: number;
  readonly height: number;
  readonly selection: DaySelection;
  readonly options?: MonthPageOptions | undefined;
  readonly actions?: MonthPageActions | undefined;
  readonly hands?: MonthHands | undefined;
}

/**
 * A month in a list. What is seen after a jump comes with its items. A month that scrolls in shows its days first and
 * what is on them a moment later, so that no frame has to wait for both.
 */
export const ListedMonth = memo(function ListedMonth({
  index,
  isInSight,
  scroller,
  options,
  ...props
}: ListedMonthProps) {
  const month = useMemo(() => firstOfMonthSince1900(index), [index]);
  const [sight] = useState(() => scroller.sightOf(index));
  const showsItems = useDeferredValue(
    options?.showsItems,
    sight.bottom > sight.top ? options?.showsItems : false,
  );
  const shownOptions = useMemo(() => ({ ...options, showsItems }), [options, showsItems]);
  return (
    <MonthPage {...props} month={month} options={shownOptions} firstSight={sight} hasTabStop={isInSight} />
  );
});
