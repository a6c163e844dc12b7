/*
 * Registers the year view under the id 'year' and loads its component by a dynamic import, when it
 * is fetched.
 */
import AppsRounded from '@mui/icons-material/AppsRounded';
import { MonthController } from '../../month_grid/months/month_controller.ts';
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import { registerView } from '../page/registered_view.tsx';

const View = fetchedPage(async () => (await import('./year_view.tsx')).YearView);

export const yearView = registerView({
  ...{ id: 'year', label: '年', icon: AppsRounded, View },
  fetchView: View.fetch,
  fillsPage: true,
  // Navigation starts at the date handed in.
  createControl: date => new MonthController(date),
});
