import { listView } from '../list/registered_list_view.tsx';
import { dayView, threeDayView, weekView } from '../time_grid/time_grid_views.tsx';
import { yearView } from '../year/registered_year_view.tsx';
import { monthView } from './month_view_host.tsx';
import type { RegisteredView } from './registered_view.tsx';

/** All views in the order of the switcher. A view of its own folder joins here; its `View` is a `fetchedPage`. */
export const calendarViews: readonly RegisteredView[] = [
  dayView,
  threeDayView,
  weekView,
  monthView,
  yearView,
  listView,
];
