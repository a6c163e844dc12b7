/*
 * Checks which proof IdentityCheck asks for, given a password, a supported device, both or
 * neither. The device and the dialog are mocks that say yes, so the outcome depends on the choice
 * made between them. The toasts are real and reveal what the user is told when no proof is
 * possible.
 */
import { expect, test, vi } from 'vitest';
import { ManualClock } from '../../../host/testing/manual_clock.ts';
import { Services } from '../../app_state/services.ts';
import { ToastCenter, toastCenterKey } from '../feedback/toast_center.ts';
import { IdentityCheck } from './identity_check.ts';
import { accountPasswordKey } from './identity_proof.ts';

/**
 * The dialog is a mock, so nothing should verify a password here. Code that awaited this promise
 * would hang and time out the test.
 */
const never = () => new Promise<boolean>(() => {});

const noProof = '设备不支持生物识别且未设置密码';

function setUp({ hasPassword = false, isSupported = true, isOutOfReach = false }) {
  const toasts = new ToastCenter(new ManualClock(0), () => null);
  const services = new Services()
    .provide(toastCenterKey, toasts)
    .provide(accountPasswordKey, { isSet: hasPassword, isOutOfReach, verifyAccountPassword: never });
  const device = { isDeviceSupported: async () => isSupported, authenticate: vi.fn(async () => true) };
  const showNotePasswordDialog = vi.fn(async () => true);
  const identity = new IdentityCheck({ services, device, showNotePasswordDialog });
  return { identity, device, showNotePasswordDialog, toasts };
}

test.each([
  ['the device alone decides', { hasPassword: false, isSupported: true }, true, 'device'],
  ['nothing can prove it', { hasPassword: false, isSupported: false }, false, noProof],
  [
    'the session has ended',
    { isSupported: false, isOutOfReach: true },
    false,
    '登录已过期，重新登录后可以打开',
  ],
  ['the password, or the device', { hasPassword: true, isSupported: true }, true, 'dialog with device'],
  ['the password', { hasPassword: true, isSupported: false }, true, 'dialog'],
])('%s', async (_, given, isProved, asked) => {
  // The last column says what must have been asked: 'device', a dialog without or with the device,
  // or else the text of the toast. With a password and a supported device, 'dialog with device'
  // expects the device as the dialog's second argument and no direct call to it.
  const { identity, device, showNotePasswordDialog, toasts } = setUp(given);
  expect(await identity.canAuthenticate()).toBe(isProved);
  expect(await identity.authenticateToOpenNote('验证后打开便签', '解锁便签')).toBe(isProved);
  // Stays undefined when the dialog was not opened, which is what the rows without a dialog
  // expect.
  const [offered] = showNotePasswordDialog.mock.calls as unknown[][];
  expect({
    device: device.authenticate.mock.calls,
    dialog: offered,
    toast: toasts.toast.value?.text,
  }).toEqual({
    device: asked === 'device' ? [['验证后打开便签']] : [],
    dialog: asked.startsWith('dialog') ? ['解锁便签', asked === 'dialog' ? null : device] : undefined,
    toast: isProved ? undefined : asked,
  });
});

test('a device that fails proves nothing, and is asked once for a double press', async () => {
  const { identity, device } = setUp({});
  vi.spyOn(console, 'error').mockReturnValue();
  device.authenticate.mockRejectedValue(new Error('in use'));
  // Both calls start before either is awaited. The first marks itself as asking before its first
  // await, so the second returns false without reaching the device. The first is false because the
  // rejection is caught.
  const answers = [1, 2].map(() => identity.authenticateToOpenNote('', ''));
  expect(await Promise.all(answers)).toEqual([false, false]);
  expect(device.authenticate).toHaveBeenCalledOnce();
  // The mark is cleared even after a failure, so a later press asks the device again.
  device.authenticate.mockResolvedValue(true);
  expect(await identity.authenticateToOpenNote('', '')).toBe(true);
});
