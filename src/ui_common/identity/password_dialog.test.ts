/*
 * Tests the state behind the password dialog without drawing it. A stub verifies the password, and
 * the counted calls show whether it was asked and whether the proof was reported.
 */
import { expect, test, vi } from 'vitest';
import { PasswordDialogState } from './password_dialog.ts';

function open(
  verify: (password: string) => Promise<boolean>,
  device: (() => Promise<boolean>) | null = null,
) {
  const onProved = vi.fn();
  const dialog = new PasswordDialogState({
    account: { isSet: true, verifyAccountPassword: verify },
    device: device && { isDeviceSupported: async () => true, authenticate: device },
    onProved,
  });
  // Attaching a listener starts the state, which is when the device is asked.
  dialog.attach(() => {});
  return { dialog, onProved };
}

test.each([
  ['', 0, { fieldError: '请输入密码' }],
  ['12345', 0, { fieldError: '密码至少6位' }],
  ['123456', 1, { errorText: '密码错误,请重试', password: '' }],
  ['offline', 1, { errorText: '网络异常，请检查连接后重试', password: 'offline' }],
  ['secret ', 1, { errorText: '' }],
])('the password "%s" is asked about %i times', async (password, asked, shown) => {
  vi.spyOn(console, 'error').mockReturnValue();
  // The right password ends in a space, so a trimmed one would fail. 'offline' throws, to tell a
  // failed check from a wrong password: the typed text is then kept.
  const verify = vi.fn(async (typed: string) => {
    if (typed === 'offline') throw new Error('unreachable');
    return typed === 'secret ';
  });
  const { dialog, onProved } = open(verify);
  dialog.type(password);
  await dialog.submit();
  expect(dialog).toMatchObject(shown);
  expect([verify.mock.calls.length, onProved.mock.calls.length]).toEqual([
    asked,
    password === 'secret ' ? 1 : 0,
  ]);
});

test('the device is asked at once, and when the user turns that away the password still counts', async () => {
  const device = vi.fn(async () => false);
  const { dialog, onProved } = open(async () => true, device);
  // The busy flag is cleared after the device's answer arrives, so waiting for the call alone
  // would be too early.
  await vi.waitFor(() => expect([device.mock.calls.length, dialog.biometricBusy]).toEqual([1, false]));
  expect(onProved).not.toHaveBeenCalled();
  dialog.type('123456');
  await dialog.submit();
  expect(onProved).toHaveBeenCalledOnce();
});
