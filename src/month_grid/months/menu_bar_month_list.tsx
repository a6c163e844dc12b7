/*
 * Draws the list state: each month gets its page and, over it, a large number hidden from screen
 * readers. The state decides how many weeks a month shows, which month stands out and whether the
 * list counts as moving; the components turn this into heights, page options and a class name.
 * Scrolling and the choice of months to draw are left to the shared list component.
 */
import { useMemo } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import type { DaySelection } from '../grid/day_selection.ts';
import type { MonthPageActions, MonthPageOptions } from '../grid/month_page_options.ts';
import { ListedMonth, type ListedMonthProps } from './listed_month.tsx';
import styles from './menu_bar_month_list.module.css';
import { MenuBarMonthListState } from './menu_bar_month_list.ts';
import type { MonthController } from './month_controller.ts';
import { MonthList } from './month_list.tsx';

interface MenuBarMonthListProps {
  readonly months: MonthController;
  readonly selection: DaySelection;
  readonly continuousWeeks: boolean;
  readonly weekStart: number;
  readonly options?: MonthPageOptions | undefined;
  readonly actions?: MonthPageActions | undefined;
}

/** All months from 1900 to 2100 at six weeks to the view, for small windows. */
export function MenuBarMonthList(props: MenuBarMonthListProps) {
  // Other rows make another list, which opens at the same month.
  return <List key={`${props.continuousWeeks} ${props.weekStart}`} {...props} />;
}

/**
 * The key above keeps continuousWeeks and weekStart the same for the life of this component, which
 * matters because the state builds its row layout only once.
 */
function List({ months, selection, continuousWeeks, weekStart, options, actions }: MenuBarMonthListProps) {
  const { clock } = useService(deviceKey);
  const state = useViewState(MenuBarMonthListState, { months, continuousWeeks, weekStart, clock });
  const { scroller, emphasisedMonth, areNumbersShown } = state;
  const { width } = scroller.box;
  return (
    <div className={areNumbersShown ? `${styles.list} ${styles.moving}` : styles.list}>
      <MonthList
        state={state}
        page={(index, isInSight) => {
          // Undefined means that the month shows all its weeks, and the height then falls back to
          // the layout's six rows. The last month has a count of 5 but six rows in the layout, so
          // it is drawn five rows high and not stretched.
          const weekCount = state.weekCountOf(index);
          const height = scroller.rowHeight * (weekCount ?? scroller.layout.rowsOf(index));
          return (
            <>
              <Month
                {...{
                  index,
                  isInSight,
                  scroller,
                  width,
                  height,
                  selection,
                  options,
                  actions,
                  weekCount,
                  emphasisedMonth,
                }}
              />
              <span aria-hidden className={styles.number} style={{ fontSize: Math.min(112, 0.45 * height) }}>
                {(index % 12) + 1}
              </span>
            </>
          );
        }}
      />
    </div>
  );
}

/**
 * Adds what differs from month to month or changes at rest; both values end up in the page
 * options.
 */
interface MonthProps extends ListedMonthProps {
  readonly weekCount: number | undefined;
  readonly emphasisedMonth: DateTime | null;
}

function Month({ weekCount, emphasisedMonth, options, ...props }: MonthProps) {
  // ListedMonth is memoised, and a new options object at each render would defeat that. The null
  // of the state becomes undefined here, as the option is simply absent when no month stands out.
  const ownOptions = useMemo(
    () => ({ ...options, weekCount, emphasisedMonth: emphasisedMonth ?? undefined }),
    [options, weekCount, emphasisedMonth],
  );
  return <ListedMonth {...props} options={ownOptions} />;
}
