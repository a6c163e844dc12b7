/*
 * Gallery views that open the export dialog, once with a short calendar name and once with a very
 * long one, to show how its title copes with both. The two share one fixed range, so the dialog
 * opens on the same days each time.
 */
import { useContext } from 'react';
import { DateTime } from '../../base/time/date_time.ts';
import { OpenedSample } from '../../form_parts/opened_sample.tsx';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { showExportRangeDialog } from './export_range_dialog.tsx';

const whole = { start: DateTime.wall(2024, 9, 1), end: DateTime.wall(2031, 9, 28) };

function Export({ name }: { readonly name: string }) {
  const services = useContext(ServicesContext);
  return <OpenedSample open={() => showExportRangeDialog(services, name, whole)} />;
}

export const screen: RegisteredScreen = {
  title: '导出日历',
  views: {
    导出: () => <Export name="工作" />,
    长名称: () => (
      <Export name="第三季度产品与市场联合发布筹备组的共享日历（含外部合作方的全部会议与行程）" />
    ),
  },
};
