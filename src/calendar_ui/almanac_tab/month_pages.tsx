/*
 * Draws the pages of a month pager and of a week pager from one page state. Both pagers report a
 * swipe back to that state, which then supplies the new index, and both ask `useDrawnPages` which
 * indexes deserve content. Month pages also share one actions object and one `hands` object, which
 * `useMonthHands` ties to the surrounding element. The shown page follows height and option
 * changes at once, while its neighbours take deferred values. The page components are memoized, so
 * the props given to them must keep their identity for a neighbour to skip rendering.
 */
import { memo, type RefObject, useContext, useDeferredValue, useLayoutEffect, useMemo, useRef } from 'react';
import { DateTime } from '../../base/time/date_time.ts';
import type { MonthHands } from '../../month_grid/by_hand/month_hands.ts';
import { useMonthHands } from '../../month_grid/by_hand/use_month_hands.tsx';
import type { DaySelection } from '../../month_grid/grid/day_selection.ts';
import { MonthPage } from '../../month_grid/grid/month_page.tsx';
import type { MonthPageActions, MonthPageOptions } from '../../month_grid/grid/month_page_options.ts';
import { firstOfMonthSince1900, monthCount } from '../../month_grid/month_geometry.ts';
import { Pager } from '../../ui_common/pager/pager.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { dayActions, itemActions } from '../items/month_actions.tsx';
import type { AlmanacHomePageState } from './almanac_home_page.ts';

interface MonthPagesProps {
  readonly page: AlmanacHomePageState;
  /** The element in which the months lie. */
  readonly area: RefObject<HTMLElement | null>;
  readonly width: number;
  readonly height: number;
  readonly options: MonthPageOptions;
  readonly onDayPressed?: (day: DateTime) => void;
}

/** The month of the chosen day, to be swiped to the next one. */
export function MonthPages({ page, area, width, height, options, onDayPressed }: MonthPagesProps) {
  const services = useContext(ServicesContext);
  const { monthIndex, selection, hands } = page;
  // Holds the newest callback, so that `actions` need not list it as a dependency. Otherwise a
  // parent passing a new function on each render would give the memoized months new actions each
  // time.
  const pressed = useRef(onDayPressed);
  // Without a dependency list this runs after each commit, before the browser paints, so a press
  // reaches the callback of the latest render.
  useLayoutEffect(() => {
    pressed.current = onDayPressed;
  });
  const actions = useMemo<MonthPageActions>(
    () => ({
      ...itemActions(services),
      ...dayActions(services, selection),
      onDayPressed: day => pressed.current?.(day),
    }),
    [services, selection],
  );
  useMonthHands({ list: area, hands, selection, filter: options.filter, actions });
  const isDrawn = useDrawnPages(monthIndex);
  // While the month is pulled, its neighbours follow when there is time.
  const lateHeight = useDeferredValue(height);
  const lateOptions = useDeferredValue(options);
  // Only the shown month uses the current height. If it grows from 300 to 320, a neighbour is
  // still measured with 300 until the deferred render catches up.
  const heightOf = (index: number) =>
    page.rowsOf(firstOfMonthSince1900(index), index === monthIndex ? height : lateHeight).height;
  return (
    <Pager
      index={monthIndex}
      count={monthCount}
      onIndexChange={index => page.showMonth(index)}
      page={index =>
        isDrawn(index) && (
          <OneMonth
            {...{ index, width, selection, actions, hands }}
            height={heightOf(index)}
            options={index === monthIndex ? options : lateOptions}
            hasTabStop={index === monthIndex}
          />
        )
      }
    />
  );
}

/** Says which pages are drawn: the one that is shown first, those beside it when there is time. */
function useDrawnPages(shown: number): (index: number) => boolean {
  // The first render gets NaN, and a comparison with NaN is false, so only the shown page is
  // drawn. Once the deferred value arrives, say 5, pages 4, 5 and 6 are drawn.
  const middle = useDeferredValue(shown, Number.NaN);
  // The first test keeps the shown page drawn while `middle` lags: after a jump from 5 to 20, page
  // 20 appears at once beside the old 4 to 6.
  return index => index === shown || Math.abs(index - middle) <= 1;
}

interface OnePageProps {
  readonly width: number;
  readonly height: number;
  readonly selection: DaySelection;
  readonly hasTabStop: boolean;
}

interface OneMonthProps extends OnePageProps {
  readonly index: number;
  readonly actions: MonthPageActions;
  readonly hands: MonthHands;
  readonly options: MonthPageOptions;
}

const OneMonth = memo(function OneMonth({ index, ...props }: OneMonthProps) {
  // Keeps one month object per index, so a change of height or options doesn't hand `MonthPage` a
  // new one.
  const month = useMemo(() => firstOfMonthSince1900(index), [index]);
  return <MonthPage {...props} month={month} />;
});

interface WeekPagesProps {
  readonly page: AlmanacHomePageState;
  readonly width: number;
  readonly height: number;
  readonly hasTabStop: boolean;
}

/** The week of the chosen day, drawn as in its month. */
export function WeekPages({ page, width, height, hasTabStop }: WeekPagesProps) {
  const { weekIndex, weekCount, selection, monthOptions } = page;
  const isDrawn = useDrawnPages(weekIndex);
  return (
    <Pager
      index={weekIndex}
      count={weekCount}
      onIndexChange={index => page.showWeek(index)}
      page={index =>
        isDrawn(index) && (
          <OneWeek
            {...{ width, height, selection }}
            look={monthOptions}
            firstDay={page.firstDayOfWeekAt(index).epochDay}
            hasTabStop={hasTabStop && index === weekIndex}
          />
        )
      }
    />
  );
}

interface OneWeekProps extends OnePageProps {
  /** First day of the week, as `epochDay`. */
  readonly firstDay: number;
  readonly look: MonthPageOptions;
}

const OneWeek = memo(function OneWeek({ firstDay, look, ...props }: OneWeekProps) {
  const [month, options] = useMemo(() => {
    const week = DateTime.ofEpochDay(firstDay);
    const options: MonthPageOptions = { ...look, week, weekCount: 1 };
    // The month is that of the last day of the week. A week from 27 October 2025 ends on 2
    // November, so it is drawn as part of November.
    return [week.addDays(6).with({ day: 1 }), options];
  }, [firstDay, look]);
  return <MonthPage {...props} month={month} options={options} />;
});
