/*
 * Runs copyTextWithToast against a test device and a real ToastCenter, through success, an owner
 * that is gone, and a failing clipboard.
 */
import { expect, test } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import { Services } from '../../app_state/services.ts';
import { ToastCenter, toastCenterKey } from '../feedback/toast_center.ts';
import { copyTextWithToast } from './copy_text_with_toast.ts';

test('says whether the text was copied, but only where it was asked for', async () => {
  // `await using` disposes of the device when the test ends, even after a failed expectation.
  await using device = await createTestDevice();
  const toasts = new ToastCenter(device.clock, () => null);
  const services = new Services().provide(deviceKey, device).provide(toastCenterKey, toasts);

  await copyTextWithToast(services, '相差 128 天', { isGone: false });
  expect(device.clipboard.content?.text).toBe('相差 128 天');
  expect(toasts.toast.value).toMatchObject({ text: '已复制', type: 'success' });

  // Without clearing, the first toast would still be there and the check for null would fail.
  toasts.toast.clear();
  await copyTextWithToast(services, '', { isGone: true });
  expect(toasts.toast.value).toBeNull();

  // Stays replaced for the rest of the test, so the cases that need a working clipboard come
  // first.
  device.clipboard.write = () => Promise.reject(new Error('refused'));
  await copyTextWithToast(services, '', { isGone: false });
  expect(toasts.toast.value).toMatchObject({ text: '复制失败，请重试', type: 'error' });
});
