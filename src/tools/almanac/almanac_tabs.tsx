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
      <TabHeader>黄历详情</TabHeader>
      <AlmanacDetailPage date={today} />
    </>
  );
}

export function AuspiciousTab() {
  return (
    <>
      <TabHeader>择吉日</TabHeader>
      <AuspiciousDayPickerPage startDate={null} />
    </>
  );
}
