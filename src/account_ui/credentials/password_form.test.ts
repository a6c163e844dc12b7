import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type AccountApp, anna, startAccountApp } from '../../../tests/harness/account_app.ts';
import { signInPageKey } from '../sign_in/open_sign_in_page.ts';
import { loginWithEmail } from '../sign_in/sign_in_requests.ts';
import type { PasswordMode } from './open_password_page.ts';
import { PasswordForm } from './password_form.ts';

let app: AccountApp;
beforeEach(async () => {
  app = await startAccountApp();
  await app.service.signUp(anna, 'secret');
});
afterEach(() => app[Symbol.asyncDispose]());

function open(mode: PasswordMode, account?: string) {
  const close = vi.fn();
  return { form: app.show(new PasswordForm({ services: app.services, mode, account, close })), close };
}

async function reset(form: PasswordForm, password: string) {
  expect(await form.sendCode()).toBe(true);
  form.code.type(app.service.codeFor(anna));
  form.type({ password });
  await submitWithLostAnswer(form);
}

/** Submits the form twice, as a user does who has got no answer. The service has acted already the first time. */
async function submitWithLostAnswer(form: PasswordForm) {
  app.service.fault('lost', { path: '/user/update/password', times: 1 });
  await form.submit();
  expect(app.told).toBe('网络连接失败，请稍后重试');
  await form.submit();
}

test('whoever cannot sign in resets the password, and is signed in', async () => {
  const { form, close } = open('phoneReset', anna);
  expect([form.modes, form.mode, form.address]).toEqual([['phoneReset', 'emailReset'], 'phoneReset', '']);
  expect(form.consequence).toContain('其他设备会退出登录');
  form.choose('emailReset');
  expect(form.address).toBe(anna);
  await reset(form, 'newer secret');
  expect([app.told, app.users.currentUser?.email]).toEqual(['修改成功，已更新登录状态', anna]);
  expect(close).toHaveBeenCalledWith(true);
});

test('a reset password whose user cannot be asked for signs nobody out, and opens no second page', async () => {
  const { form, close } = open('emailReset', anna);
  app.service.fault('lost', { path: '/user/info', times: 1 });
  await reset(form, 'newer secret');
  app.device.clock.advance(1_000);
  expect([app.told, app.users.signOutError.value]).toEqual(['修改成功，请重新登录', null]);
  expect(close).toHaveBeenCalledWith(true);
  expect(app.pages.inputs.has(signInPageKey.name)).toBe(false);
  expect((await loginWithEmail(app.users, anna, 'newer secret')).ok).toBe(true);
});

test('whoever is signed in changes the password of this account only, and stays signed in', async () => {
  const laptop = { device_id: 'laptop', os_name: 'win32' };
  await app.service.logIn(anna, 'secret', laptop);
  await loginWithEmail(app.users, anna, 'secret');
  const { form } = open('loggedIn', 'bea@example.com');
  expect([form.modes, form.mode]).toEqual([['loggedIn', 'emailReset'], 'loggedIn']);
  await expect.poll(() => form.consequence).toContain('，Windows电脑、另一台设备会退出登录');
  form.type({ password: 'short', oldPassword: 'wrong' });
  await form.submit();
  expect(app.told).toBe('请设置至少6位新密码');
  form.type({ password: 'newer secret' });
  await form.submit();
  expect(app.told).toBe('账号或密码错误');
  form.type({ oldPassword: 'secret' });
  app.service.fault('unreachable', { path: '/user/info', times: 1 });
  await submitWithLostAnswer(form);
  expect([app.told, app.users.isSignedIn]).toEqual(['修改成功，已更新登录状态', true]);

  form.choose('emailReset');
  expect(form.address).toBe(anna);
  await reset(form, 'newest secret');
  expect((await app.users.refreshUserInfo()).ok).toBe(true);
});

test('without a new token the present session does not go on', async () => {
  await loginWithEmail(app.users, anna, 'secret');
  const { form, close } = open('loggedIn');
  vi.spyOn(app.users, 'adoptToken').mockResolvedValue({ ok: false, code: 401, message: null, data: null });
  form.type({ oldPassword: 'secret', password: 'newer secret' });
  await form.submit();
  expect([app.told, app.users.currentUser]).toEqual(['修改成功，已退出，请重新登录', null]);
  expect(close).toHaveBeenCalledWith(true);
  app.device.clock.advance(120);
  expect(app.pages.inputs.has(signInPageKey.name)).toBe(true);
});
