/*
 * Registers the views of one, three and seven days, which share one lazily imported page and
 * differ in id, label, icon and number of days.
 */
import CalendarViewDayRounded from '@mui/icons-material/CalendarViewDayRounded';
import CalendarViewWeekRounded from '@mui/icons-material/CalendarViewWeekRounded';
import ViewColumnRounded from '@mui/icons-material/ViewColumnRounded';
import type { CalendarView } from '../../app_state/enumerations.ts';
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import type { SegmentIcon } from '../../ui_common/segments/segment.tsx';
import { registerView } from '../page/registered_view.tsx';
import { TimeGridControl } from './time_grid_control.ts';

const View = fetchedPage(async () => (await import('./time_grid_view.tsx')).TimeGridView);

function gridOf(id: CalendarView, label: string, icon: SegmentIcon, dayCount: number) {
  return registerView({
    ...{ id, label, icon, View },
    fetchView: View.fetch,
    fillsPage: true,
    spansFold: dayCount === 7,
    // The control is imported directly, not with the page, so it can exist before the grid is
    // loaded. It keeps the move to its date until the grid has a width and takes it.
    createControl: date => new TimeGridControl(date, dayCount),
  });
}

export const dayView = gridOf('day', '日', CalendarViewDayRounded, 1);
export const threeDayView = gridOf('days3', '3日', ViewColumnRounded, 3);
export const weekView = gridOf('week', '周', CalendarViewWeekRounded, 7);
