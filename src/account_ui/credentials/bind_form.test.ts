import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type AccountApp, anna, startAccountApp } from '../../../tests/harness/account_app.ts';
import { loginWithEmail, sendCode } from '../sign_in/sign_in_requests.ts';
import { BindForm } from './bind_form.ts';
import { unbindEmail } from './credential_requests.ts';
import { openBindPhonePage } from './open_bind_page.ts';
import { PasswordForm } from './password_form.ts';

const phone = '13812345678';

let app: AccountApp;
beforeEach(async () => {
  app = await startAccountApp();
  await app.service.signUp(anna, 'secret');
  await loginWithEmail(app.users, anna, 'secret');
});
afterEach(() => app[Symbol.asyncDispose]());

function open() {
  const close = vi.fn();
  return { form: app.show(new BindForm({ services: app.services, kind: 'phone', close })), close };
}

test('what the service has bound is bound, whatever becomes of the next request', async () => {
  const { form, close } = open();
  await form.submit();
  expect(app.told).toBe('请输入手机号');
  form.type({ address: ` ${phone} ` });
  await form.submit();
  expect(app.told).toBe('请输入验证码');
  await form.sendCode();
  form.code.type('000000');
  await form.submit();
  expect([app.told, close.mock.calls.length]).toEqual(['验证码错误', 0]);

  app.service.fault('refused', { path: '/user/info', status: 500 });
  form.code.type(app.service.codeFor(phone));
  app.service.fault('lost', { path: '/user/bind/phone', times: 1 });
  await form.submit();
  expect(app.told).toBe('网络连接失败，请稍后重试');
  await form.submit();
  expect([app.told, app.users.currentUser?.phone]).toEqual(['绑定成功', phone]);
  expect(close).toHaveBeenCalledWith(true);
});

test('a form says how long another one makes the user wait, and a code that was used costs no wait', async () => {
  await sendCode(app.users, 'phone', phone, 4);
  const { form } = open();
  form.type({ address: phone });
  expect([await form.sendCode(), app.told]).toEqual([false, '操作过于频繁，请稍后再试']);
  expect(form.code.secondsLeft(phone)).toBeGreaterThan(30);
  form.code.type(app.service.codeFor(phone));
  await form.submit();
  expect(await sendCode(app.users, 'phone', phone, 4)).toMatchObject({ ok: true });
});

test('an account without a password is asked for one, also when only the service knows that', async () => {
  const { form } = open();
  expect(form.needsPassword).toBe(false);
  form.type({ address: phone });
  form.code.type('123456');
  app.service.fault('refused', { path: '/user/bind/phone', errcode: -29, times: 1 });
  await form.submit();
  expect([app.told, form.needsPassword]).toEqual(['请先设置密码后再进行此操作', true]);
  form.type({ password: '12345' });
  await form.submit();
  expect(app.told).toBe('请设置至少6位密码');
});

test('the form closes when another account takes the place of its own, and not at its own changes', async () => {
  const { close } = open();
  await app.users.updateProfile(profile => profile.copyWith({ nickname: 'Anna' }));
  expect(close).not.toHaveBeenCalled();
  await app.users.signOut();
  expect(close).toHaveBeenCalledWith(false);
});

test('the last address stays bound', async () => {
  await app.service.ask('POST /user/email_code', { email: anna, from: '4' });
  const refused = await unbindEmail(app.users, app.service.codeFor(anna));
  expect([refused.message, app.users.currentUser?.email]).toEqual(['不能解绑最后一个绑定方式', anna]);
});

test('nothing is bound to the examples, and no code is sent for them', async () => {
  await app.users.startDemoSession('demo@example.com');
  expect([await openBindPhonePage(app.services), app.told]).toEqual([false, '演示账号不支持绑定']);
  const form = app.show(
    new PasswordForm({ services: app.services, mode: 'emailReset', account: undefined, close: () => {} }),
  );
  const { length } = app.device.http.requests;
  expect([await form.sendCode(), app.told]).toEqual([false, '演示账号不支持修改密码']);
  expect(app.device.http.requests.length).toBe(length);
});
