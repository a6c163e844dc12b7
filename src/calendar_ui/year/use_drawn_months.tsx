import { useEffect, useState } from 'react';
import type { MonthScroller } from '../../month_grid/months/month_scroller.ts';
import { whenIdle } from '../../ui_common/scroll/when_idle.tsx';

/**
 * Says which months of a year are drawn: all in one go where the view has jumped there, else a row at a time, before
 * the user comes to them. A year above is drawn from its end, which is seen first.
 */
export function useDrawnMonths(
  scroller: MonthScroller,
  index: number,
  columns: number,
): (month: number) => boolean {
  const [isAbove] = useState(() => index < scroller.inSight.first);
  const [count, setCount] = useState(() => (scroller.sightOf(index).bottom > 0 ? 12 : 0));
  useEffect(() => (count < 12 ? whenIdle(() => setCount(count + columns)) : undefined), [count, columns]);
  return month => (isAbove ? month > 12 - count : month <= count);
}
