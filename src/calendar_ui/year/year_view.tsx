/*
 * Connects the year list to the app. It gathers the services and the screen size for
 * YearViewState, which holds the scroller and the layout, and lets MonthList draw a YearPage for
 * each row it asks for. Presses on a month go back to the state, which chooses the day and
 * switches the view.
 */
import { useCallback } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { firstCalendarYear } from '../../calendar_core/days/calendar_dates.ts';
import type { MonthController } from '../../month_grid/months/month_controller.ts';
import { MonthList } from '../../month_grid/months/month_list.tsx';
import { useCompactScreen } from '../../ui_common/look/use_screen.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import type { CalendarViewProps } from '../page/registered_view.tsx';
import { YearPage } from './year_page.tsx';
import { YearViewState } from './year_view.ts';

/** Years to be scrolled through. A press on a month opens it. */
export function YearView({ control, selection, filter, selectView }: CalendarViewProps<MonthController>) {
  const settings = useService(appSettingsKey);
  const { clock } = useService(deviceKey);
  const isCompact = useCompactScreen();
  const state = useViewState(YearViewState, {
    months: control,
    selection,
    selectView,
    isCompact,
    settings,
    clock,
  });
  // Stays the same function as long as the state does, so that the memoized pages are not drawn
  // again at each render.
  const openMonth = useCallback((month: DateTime) => state.openMonth(month), [state]);
  // Read at each render, because the state replaces its layout when the size or the settings
  // change.
  const { scroller, layout } = state;
  const { showWeeks } = settings;
  return (
    <MonthList
      state={state}
      page={index => (
        <YearPage year={firstCalendarYear + index} {...{ scroller, layout, filter, showWeeks, openMonth }} />
      )}
    />
  );
}
