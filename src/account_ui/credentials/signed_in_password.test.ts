import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type AccountApp, anna, startAccountApp } from '../../../tests/harness/account_app.ts';
import { loginWithEmail } from '../sign_in/sign_in_requests.ts';
import { SignedInPassword } from './signed_in_password.ts';

let app: AccountApp;
beforeEach(async () => {
  app = await startAccountApp();
});
afterEach(() => app[Symbol.asyncDispose]());

test('the password of the account proves who it is, and changes nothing', async () => {
  await app.service.signUp(anna, 'secret');
  const password = new SignedInPassword(app.services, app.users);
  expect([password.isSet, await password.verifyAccountPassword('secret')]).toEqual([false, false]);
  await loginWithEmail(app.users, anna, 'secret');
  expect([password.isSet, await password.verifyAccountPassword('secret')]).toEqual([true, true]);
  expect(await password.verifyAccountPassword('Secret')).toBe(false);
  expect((await app.users.refreshUserInfo()).ok).toBe(true);

  app.service.fault('unreachable', { times: 1 });
  await expect(password.verifyAccountPassword('secret')).rejects.toThrow('网络连接失败');
  app.service.fault('refused', { errcode: -26, times: 1 });
  await expect(password.verifyAccountPassword('secret')).rejects.toThrow('操作过于频繁');

  expect(password.isOutOfReach).toBe(false);
  vi.spyOn(app.users, 'isSignedIn', 'get').mockReturnValue(false);
  expect([password.isSet, password.isOutOfReach]).toEqual([false, true]);
});

test('that of the examples is known here', async () => {
  vi.stubEnv('VITE_DEMO_PASSWORD', 'qzvf903217');
  vi.spyOn(app.users, 'isSignedIn', 'get').mockReturnValue(true);
  vi.spyOn(app.users, 'isDemoSession', 'get').mockReturnValue(true);
  const password = new SignedInPassword(app.services, app.users);
  const answers = ['qzvf903217', 'QZVF903217', 'qzvf903217 '].map(typed =>
    password.verifyAccountPassword(typed),
  );
  expect(await Promise.all(answers)).toEqual([true, false, false]);
  expect(app.device.http.requests).toEqual([]);
});
