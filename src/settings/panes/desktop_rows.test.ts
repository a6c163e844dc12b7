import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { DesktopRowsState } from './desktop_rows.ts';

test('开机自启 shows what the system has, also after a change that failed', async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
  await using device = await createTestDevice();
  const services = await startServices(device);
  const rows = new DesktopRowsState({ services });
  await rows.startAtLogIn(true);
  expect(rows.abilities.startsAtLogIn).toBe(true);

  vi.spyOn(device.tray, 'startAtLogIn').mockRejectedValueOnce(new Error('read-only'));
  await rows.startAtLogIn(false);
  expect(rows.abilities.startsAtLogIn).toBe(true);
  expect(services.get(toastCenterKey).toast.value?.text).toBe('没有成功，请重试');
});
