import { DateTime } from '../../base/time/date_time.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { DateDetailsPage } from './date_details_page.tsx';

const days = {
  工作日: DateTime.wall(2027, 3, 17),
  节日: DateTime.wall(2026, 10, 1),
  调休: DateTime.wall(2026, 10, 10),
};

export const screen: RegisteredScreen = {
  title: '日期详情',
  views: Object.fromEntries(
    Object.entries(days).map(([name, day]) => [name, () => <DateDetailsPage date={day} />]),
  ),
};
