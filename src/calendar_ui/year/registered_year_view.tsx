import AppsRounded from '@mui/icons-material/AppsRounded';
import { lazy, Suspense } from 'react';
import { MonthController } from '../../month_grid/months/month_controller.ts';
import { type CalendarViewProps, registerView } from '../page/registered_view.tsx';

const YearView = lazy(async () => ({ default: (await import('./year_view.tsx')).YearView }));

/** The rest of the page stays while it is fetched. */
function View(props: CalendarViewProps<MonthController>) {
  return (
    <Suspense>
      <YearView {...props} />
    </Suspense>
  );
}

export const yearView = registerView({
  ...{ id: 'year', label: '年', icon: AppsRounded, View },
  fillsPage: true,
  createControl: date => new MonthController(date),
});
