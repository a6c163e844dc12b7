/*
 * Draws the weekday header and, below it, the scrolling list of months, and joins both to one view
 * state. The list reports its size and its scrolling to that state, which decides the height of
 * the months and which of them are drawn; the list then asks the page function here for each of
 * those. Zooming and work by hand act on the same state, so all of them agree on one place and one
 * height.
 */
import { useRef } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { textMeasureKey } from '../../ui_common/text_measure/text_measure.ts';
import { useMonthHands } from '../by_hand/use_month_hands.tsx';
import type { DaySelection } from '../grid/day_selection.ts';
import { weekNumberWidth } from '../grid/month_layout.ts';
import type { MonthPageActions, MonthPageOptions } from '../grid/month_page_options.ts';
import { ListedMonth } from './listed_month.tsx';
import type { MonthController } from './month_controller.ts';
import { MonthList } from './month_list.tsx';
import styles from './month_view.module.css';
import { MonthViewState } from './month_view.ts';
import { useMonthZoom } from './use_month_zoom.tsx';
import { WeekdayHeader } from './weekday_header.tsx';

interface MonthViewProps {
  readonly months: MonthController;
  readonly selection: DaySelection;
  readonly options?: MonthPageOptions | undefined;
  readonly actions?: MonthPageActions | undefined;
  readonly minMonthHeight?: number;
  readonly snapToMonth?: boolean;
}

/**
 * One object for all renders, so that leaving out the actions does not look like a change each
 * time.
 */
const noActions: MonthPageActions = {};

/** All months from 1900 to 2100, to be scrolled through. */
export function MonthView({
  months,
  selection,
  options,
  actions = noActions,
  minMonthHeight = 0,
  snapToMonth = true,
}: MonthViewProps) {
  const settings = useService(appSettingsKey);
  const { clock } = useService(deviceKey);
  const state = useViewState(MonthViewState, {
    months,
    selection,
    options,
    minMonthHeight,
    snapToMonth,
    settings,
    text: useService(textMeasureKey),
    clock,
  });
  const zoom = useMonthZoom(state);
  // Filled by the list with its scrolling element. The ref for zooming sits on the wrapper around
  // it.
  const list = useRef<HTMLDivElement>(null);
  const { scroller, hands } = state;
  useMonthHands({ list, hands, selection, filter: options?.filter, actions });
  // Width and height are 0 until the list has been measured. No month is drawn before that, so no
  // page gets these zeros.
  const { width } = scroller.box;
  const height = state.monthHeight;
  return (
    <div className={styles.view}>
      <WeekdayHeader weekStart={settings.weekStart} inset={weekNumberWidth(width, settings, options)} />
      <div ref={zoom} className={styles.list}>
        <MonthList
          state={state}
          list={list}
          page={(index, isInSight) => (
            <ListedMonth
              {...{ index, isInSight, scroller, width, height, selection, options, actions, hands }}
            />
          )}
        />
      </div>
    </div>
  );
}
