import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { openInCalendar } from '../../tools/date_calc/open_in_calendar.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';

/** Tells that something was added, with the way to the calendar, where the new events are. */
export function tellAdded(services: Services, text: string): void {
  const { today } = services.get(deviceKey).clock;
  services.get(toastCenterKey).showToast(text, {
    type: 'success',
    action: { label: '查看', run: () => openInCalendar(services, today) },
  });
}
