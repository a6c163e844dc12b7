/*
 * Puts the day's almanac and the choice of an activity into tabs, each below its own title. The
 * first follows today's date.
 */
import { TabHeader } from '../../ui_common/pages/tab_header.tsx';
import { useToday } from '../../ui_common/state/use_today.tsx';
import { AlmanacDetailPage } from './almanac_detail_page.tsx';
import { AuspiciousDayPickerPage } from './lucky_day_picker_page.tsx';

export function AlmanacDetailTab() {
  return (
    <>
      <TabHeader title="黄历详情" />
      <AlmanacDetailPage date={useToday()} />
    </>
  );
}

/**
 * With null as its start, the later search begins today.
 */
export function AuspiciousTab() {
  return (
    <>
      <TabHeader title="择吉日" />
      <AuspiciousDayPickerPage startDate={null} />
    </>
  );
}
