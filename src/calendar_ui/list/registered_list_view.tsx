/*
 * Registers the event list as a calendar view that fills the page, imports its pane only on demand
 * and is moved by a `MonthController` made for the given date.
 */
import FormatListBulletedRounded from '@mui/icons-material/FormatListBulletedRounded';
import { MonthController } from '../../month_grid/months/month_controller.ts';
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import { registerView } from '../page/registered_view.tsx';

const View = fetchedPage(async () => (await import('./event_list_pane.tsx')).EventListPane);

export const listView = registerView({
  ...{ id: 'list', label: '日程', icon: FormatListBulletedRounded, View },
  fetchView: View.fetch,
  fillsPage: true,
  createControl: date => new MonthController(date),
});
