import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { FaultName, FaultOptions } from '../../../service/faults/faults.ts';
import { type AccountApp, anna, startAccountApp } from '../../../tests/harness/account_app.ts';
import { passwordPageKey } from '../credentials/open_password_page.ts';
import { ensureSignedIn, signInPageKey } from './open_sign_in_page.ts';
import { SignInForm } from './sign_in_form.ts';

let app: AccountApp;
beforeEach(async () => {
  app = await startAccountApp();
});
afterEach(() => app[Symbol.asyncDispose]());

function open() {
  const close = vi.fn();
  return { form: app.show(new SignInForm({ services: app.services, close })), close };
}

async function continueWith(form: SignInForm, account: string) {
  form.type({ account });
  await form.continueWithAccount();
}

test.each([
  ['', '请输入手机号或邮箱'],
  ['23812345678', '请输入正确的手机号'],
  ['+86 13812345678', '请输入正确的手机号'],
  ['anna@example', '请输入正确的邮箱地址'],
  ['an na@example.com', '请输入正确的邮箱地址'],
])('"%s" is no account: %s', async (account, message) => {
  const { form } = open();
  await continueWith(form, account);
  expect([form.step, app.told, app.device.http.requests]).toEqual(['input', message, []]);
});

test('an account that is there is asked for its password, and another one is made', async () => {
  await app.service.signUp(anna, 'secret');
  const { form } = open();
  await continueWith(form, ` ${anna} `);
  expect([form.step, form.accountKind]).toEqual(['login', 'email']);
  form.type({ password: 'secret', consentGiven: true });
  form.chooseAnotherAccount();
  expect(form).toMatchObject({ step: 'input', password: '', consentGiven: true });
  await continueWith(form, '13812345678');
  expect([form.step, form.accountKind]).toEqual(['register', 'phone']);
});

test.each<[FaultName, FaultOptions]>([
  ['unreachable', {}],
  ['lost', {}],
  ['garbled', { isPage: true }],
  ['refused', { status: 500 }],
  ['refused', { status: 429 }],
])('only an answer says whether there is an account, not one that is %s %o', async (name, options) => {
  const { form } = open();
  app.service.fault(name, { ...options, times: 1 });
  await continueWith(form, anna);
  expect(form).toMatchObject({ step: 'input', account: anna, busy: false });
  expect(app.told).toMatch(/重试|再试/);
  await form.continueWithAccount();
  expect(form.step).toBe('register');
});

test('a registration whose answer was lost leads to being signed in, and nothing is typed again', async () => {
  const { form, close } = open();
  await continueWith(form, anna);
  await form.sendRegistrationCode();
  form.code.type(app.service.codeFor(anna));
  form.type({ password: ' secret ' });
  await form.submitRegistration();
  expect(app.told).toBe('请先阅读并勾选“隐私政策”和“用户协议”');
  form.type({ consentGiven: true });

  app.service.fault('lost', { path: '/user/signup/email', times: 1 });
  await form.submitRegistration();
  expect([app.users.isSignedIn, close.mock.calls.length]).toEqual([false, 0]);
  form.chooseAnotherAccount();
  await form.continueWithAccount();
  expect(form.step).toBe('login');
  await form.submitPasswordLogin();
  expect([app.told, app.users.currentUser?.email]).toEqual(['登录成功', anna]);
  expect(close).toHaveBeenCalled();
});

test('a code counts down by the clock, and whoever has mistyped the address need not wait', async () => {
  const { form } = open();
  await continueWith(form, anna);
  const [isSent] = await Promise.all([form.sendRegistrationCode(), form.sendRegistrationCode()]);
  expect([isSent, app.told, form.code.secondsLeft(anna)]).toEqual([true, '验证码已发送', 60]);
  const sent = app.device.http.requests.filter(({ url }) => url.endsWith('/user/email_code'));
  expect(sent.map(({ body }) => JSON.parse(String(body)))).toEqual([{ email: anna, from: '1' }]);

  app.device.clock.instant += 40_000;
  expect([form.code.secondsLeft(anna), await form.sendRegistrationCode()]).toEqual([20, false]);
  expect(form.code.secondsLeft('ann@example.com')).toBe(0);
  app.device.clock.instant += 20_000;
  expect(form.code.secondsLeft(anna)).toBe(0);
});

test('when a reset password has signed the user in, there is nothing left to do here, and their address is known', async () => {
  const token = await app.service.signUp(anna, 'secret');
  const { form, close } = open();
  await continueWith(form, anna);
  form.type({ password: 'wrong1' });
  void form.openPasswordReset();
  expect(app.pages.inputOf(passwordPageKey)).toMatchObject({ mode: 'phoneReset', account: anna });
  await app.users.adoptToken(token);
  expect(close).toHaveBeenCalled();
  app.users.markSessionExpired();
  expect(open().form.account).toBe(anna);
});

test('what needs an account says why the last session has ended, and goes on once somebody is signed in', async () => {
  const token = await app.service.signUp(anna, 'secret');
  await app.users.adoptToken(token);
  expect(await ensureSignedIn(app.services)).toBe(true);
  app.users.markSessionExpired();

  const isRefused = ensureSignedIn(app.services);
  expect(app.told).toBe('未登录或登录已过期，请重新登录');
  app.pages.inputOf(signInPageKey).onClosed();
  expect(await isRefused).toBe(false);

  const isSignedIn = ensureSignedIn(app.services);
  await app.users.adoptToken(token);
  app.pages.inputOf(signInPageKey).onClosed();
  expect(await isSignedIn).toBe(true);
});
