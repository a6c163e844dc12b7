/*
 * Feeds three kinds of rejected change through storedOrTold into a real ToastCenter and reads the
 * toast slot afterwards. The result is null for each; only the text differs: none, the error's own
 * message, or the failure text of the caller.
 */
import { expect, test, vi } from 'vitest';
import { ManualClock } from '../../../host/testing/manual_clock.ts';
import { Services } from '../../app_state/services.ts';
import { SqlError } from '../../platform/sqlite.ts';
import { RefusedChangeError } from '../../storage/refused_change_error.ts';
import { storedOrTold } from './stored_or_told.ts';
import { ToastCenter, toastCenterKey } from './toast_center.ts';

test.each([
  // The store has told why.
  [new SqlError('full', 'disk is full'), undefined],
  [new RefusedChangeError('这个日历已被删除'), '这个日历已被删除'],
  [new Error('The connection is gone'), '移动未完成，请重试'],
])('a change that fails is told once: %s', async (error, text) => {
  // Only the plain Error gets as far as console.error; the mock keeps that expected entry out of
  // the test output.
  vi.spyOn(console, 'error').mockReturnValue();
  const toasts = new ToastCenter(new ManualClock(0), () => null);
  const services = new Services().provide(toastCenterKey, toasts);

  expect(await storedOrTold(services, () => Promise.reject(error), '移动未完成，请重试')).toBeNull();
  expect(toasts.toast.value?.text).toBe(text);
});
