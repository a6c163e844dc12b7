import { useState } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import { TabHeader } from '../../ui_common/pages/tab_header.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { AlmanacDetailPage } from './almanac_detail_page.tsx';
import { AuspiciousDayPickerPage } from './lucky_day_picker_page.tsx';

export function AlmanacDetailTab() {
  const { clock } = useService(deviceKey);
  const [today] = useState(() => clock.today);
  return (
    <>
      <TabHeader title="黄历详情" />
      <AlmanacDetailPage date={today} />
    </>
  );
}

export function AuspiciousTab() {
  return (
    <>
      <TabHeader title="择吉日" />
      <AuspiciousDayPickerPage startDate={null} />
    </>
  );
}
