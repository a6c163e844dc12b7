import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { NodeHttp } from '../../../host/device/node_http.ts';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import type { FaultName, FaultOptions } from '../../../service/faults/faults.ts';
import { sentForm, TestService } from '../../../tests/servers/test_service.ts';
import { noEffects } from '../../app_state/effects.ts';
import { AppSettings } from '../../app_state/settings/app_settings.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { readUserBirthday, storedBirthday } from '../../calendar_core/lunar/user_birthday.ts';
import { deviceInfoFields } from './device_info.ts';
import { UserManager } from './user_manager.ts';

const anna = 'anna@example.com';
const bea = 'bea@example.com';

let service: TestService;
let device: TestDevice;

beforeEach(async () => {
  service = await TestService.start();
  device = await createTestDevice({ service: service.address });
});
afterEach(async () => {
  await device.dispose();
  await service[Symbol.asyncDispose]();
});

async function start(on = device) {
  const settings = new AppSettings(on.preferences, on.clock);
  const users = new UserManager({ device: on, address: service.address, settings, effects: noEffects });
  await users.load();
  return { users, settings };
}

async function logIn(users: UserManager, email = anna, password = 'secret') {
  const fields = { email, password: sentForm(password), ...(await deviceInfoFields(users)) };
  const { data } = await users.postJson('/user/login/email', fields);
  return users.applySignInResponse(data ?? {});
}

const faults: readonly [FaultName, FaultOptions][] = [
  ['unreachable', {}],
  ['lost', {}],
  ['late', { seconds: 0.2 }],
  ['garbled', {}],
  ['garbled', { isPage: true }],
  ['refused', { status: 500 }],
  ['refused', { status: 429, retryAfter: 5 }],
];

/** Asks with a fault on the way. Gives the outcome when the answer does not arrive as it should. */
async function askWith<T>([name, options]: (typeof faults)[number], path: string, ask: () => Promise<T>) {
  service.fault(name, { ...options, path, times: 1 });
  const answer = ask();
  if (name === 'late') {
    await vi.waitUntil(() => device.http.requests.at(-1)?.url.includes(path));
    await new Promise(resolve => setTimeout(resolve, 50));
    device.clock.advance(15_000);
  }
  return answer;
}

/** Lets the first such request hear that its session has ended, once the returned function is called. */
function holdRefusal(method: string, path: string): () => void {
  let refuse = () => {};
  const held = new Promise<void>(resolve => {
    refuse = resolve;
  });
  let isFirst = true;
  const url = `${service.address}/1.0${path}`;
  device.http.on(`${method} ${url}*`, async request => {
    if (isFirst) {
      isFirst = false;
      await held;
      return { status: 401, body: '{"errcode":-11}' };
    }
    const response = await new NodeHttp().send(request);
    return { status: response.status, body: await response.bytes() };
  });
  return refuse;
}

test.each(faults)(
  'nobody is half signed in when an answer is %s %o, and trying again helps',
  async (...fault) => {
    const { users } = await start();
    await service.ask('POST /user/email_code', { email: anna, from: '1' });
    const fields = { email: anna, code: service.codeFor(anna), password: sentForm('secret') };
    const signUp = () => users.postJson('/user/signup/email', fields);
    const lost = await askWith(fault, '/user/signup/email', signUp);
    expect(lost).toMatchObject({ ok: false, message: expect.stringMatching(/^[^a-z]+$/i) });
    expect(await users.applySignInResponse(lost.data ?? {})).toMatchObject({ ok: false });
    expect([users.currentUser, users.isSignedIn]).toEqual([null, false]);
    const { data } = await signUp();
    expect(await users.applySignInResponse(data ?? {})).toMatchObject({ ok: true });
    const { id } = users.currentUser ?? {};

    const birthday = { birthday: '1990-01-20', birthdayIsLunar: true };
    const saved = await askWith(fault, '/user/update/settings', () => users.updateUserSettings(birthday));
    expect(saved.ok).toBe(false);
    expect(await users.updateUserSettings(birthday)).toMatchObject({ ok: true, data: birthday });
    const refreshed = await askWith(fault, '/user/info', () => users.refreshUserInfo());
    expect([refreshed.ok, users.isSignedIn]).toEqual([false, true]);
    service.fault('token_renewed', { times: 1 });
    expect(await users.refreshUserInfo()).toMatchObject({ ok: true, data: { id, email: anna } });

    device = await device.reopen();
    const again = await start();
    expect(again.users).toMatchObject({ isSignedIn: true, currentUser: { id }, hasUsableCloudSession: true });
    expect(await again.users.refreshUserInfo()).toMatchObject({ ok: true });
  },
);

test.each<JsonObject>([
  {},
  { token: 'a token' },
  { token: 'a token', user_info: {} },
  { user_info: { id: 5 } },
  { token: 'a token', user_info: { id: 'five' } },
])('an answer that does not say who is signed in signs nobody in: %o', async data => {
  const { users } = await start();
  expect(await users.applySignInResponse(data)).toMatchObject({ ok: false, message: expect.any(String) });
  expect(users.isSignedIn).toBe(false);
});

test('a session that the service has ended is told once, keeps the profile, and takes no newer one with it', async () => {
  await service.signUp(anna, 'secret');
  await service.signUp(bea, 'secret');
  const { users } = await start();
  await logIn(users);
  service.fault('session_ended', { path: '/user/info', times: 1 });
  service.fault('session_ended', { path: '/user/update/nickname', times: 1 });
  const rename = () => users.postJson('user/update/nickname', { nick_name: 'A' }, { authorised: true });
  await Promise.all([users.refreshUserInfo(), rename()]);
  expect(users).toMatchObject({ isSignedIn: false, isSessionExpired: true, currentUser: { email: anna } });
  expect(users.sessionExpiryCount.value).toBe(1);
  expect([users.takeSessionExpiredMessage(), users.takeSessionExpiredMessage()]).toEqual([
    '未登录或登录已过期，请重新登录',
    null,
  ]);
  expect(await rename()).toMatchObject({ ok: false, code: 401 });
  await users.finishWrites();
  device = await device.reopen();
  const again = (await start()).users;
  expect(again).toMatchObject({ isSessionExpired: true, currentUser: { email: anna } });

  await logIn(again);
  // The answer to this one comes when somebody else is signed in.
  const refuse = holdRefusal('GET', '/user/info');
  const late = again.refreshUserInfo();
  await logIn(again, bea);
  refuse();
  expect(await late).toMatchObject({ ok: false, message: '登录状态已变化，忽略旧响应' });
  expect(again).toMatchObject({ isSignedIn: true, currentUser: { email: bea } });
});

test('a renewed token is the same session, also for a request that left with the former one', async () => {
  await service.signUp(anna, 'secret');
  const { users } = await start();
  await logIn(users);
  const refuse = holdRefusal('POST', '/user/update/nickname');
  const rename = users.postJson('user/update/nickname', { nick_name: 'Lily' }, { authorised: true });
  service.fault('token_renewed');
  await Promise.all([users.refreshUserInfo(), users.refreshUserInfo()]);
  refuse();
  expect(await rename).toMatchObject({ ok: true });
  expect(users.currentUser?.nickname).toBe('');
  expect(await users.refreshUserInfo()).toMatchObject({ ok: true, data: { nickname: 'Lily' } });
  // A refusal of a request without a token says nothing of this session.
  users.markSessionExpired('', null);
  expect([users.isSignedIn, users.sessionExpiryCount.value]).toEqual([true, 0]);
});

test('what was chosen offline is sent before the service is believed, and this device alone says whether it notifies', async () => {
  await service.signUp(anna, 'secret');
  const { users, settings } = await start();
  const lunar = { year: 1989, month: 12, day: 24, isLunar: true, isLeapMonth: false };
  // This birthday is older than the account.
  await device.preferences.write(storedBirthday(lunar));
  await logIn(users);
  await users.refreshUserInfo();
  expect(users.userSettings).toMatchObject({ birthday: '', appNotify: true });

  const elsewhere = await service.logIn(anna, 'secret');
  const change = (values: object) => service.ask('POST /user/update/settings', values, elsewhere);
  await change({ birthday: '1991-02-15', birthday_is_lunar: 1, app_notify: 0 });
  await users.refreshUserInfo();
  expect(readUserBirthday(device.preferences)).toEqual({ ...lunar, year: 1991, month: 1, day: 1 });
  expect([settings.enableAppNotifications, users.birthdayRevision.value]).toEqual([true, 1]);
  await change({ birthday: '' });
  await users.refreshUserInfo();
  expect(readUserBirthday(device.preferences)).toBeNull();

  service.fault('unreachable', { times: 3 });
  settings.change({ enableAppNotifications: false });
  await device.preferences.write(storedBirthday(lunar));
  expect(await users.updateUserSettings({ appNotify: false })).toMatchObject({ ok: false });
  await users.refreshUserInfo();
  await settings.saveAllSettings();
  await change({ app_notify: 1 });
  device = await device.reopen();
  const again = await start();
  await again.users.refreshUserInfo();
  expect(readUserBirthday(device.preferences)).toEqual(lunar);
  expect(again.users.userSettings).toMatchObject({
    birthday: '1990-01-20',
    birthdayIsLunar: true,
    appNotify: false,
  });
  expect(again.settings.enableAppNotifications).toBe(false);
});

test.each<[string, (users: UserManager) => unknown]>([
  ['has signed out', users => users.signOut()],
  ['had a session that ended', users => users.markSessionExpired()],
])('nobody takes over the birthday of who %s before', async (_, leave) => {
  await service.signUp(anna, 'secret');
  await service.signUp(bea, 'secret');
  const { users } = await start();
  await logIn(users);
  const birthday = { year: 1990, month: 4, day: 5, isLunar: false, isLeapMonth: false };
  await device.preferences.write(storedBirthday(birthday));
  await users.refreshUserInfo();
  await leave(users);
  await logIn(users, bea);
  expect(readUserBirthday(device.preferences)).toBeNull();
  await logIn(users);
  expect(readUserBirthday(device.preferences)).toEqual(birthday);
});

test('a birthday that no account has outlives one that was here', async () => {
  await service.signUp(anna, 'secret');
  const { users } = await start();
  const birthday = { year: 1990, month: 4, day: 5, isLunar: false, isLeapMonth: false };
  await device.preferences.write(storedBirthday(birthday));
  await logIn(users);
  await users.refreshUserInfo();
  await users.signOut();
  expect(readUserBirthday(device.preferences)).toEqual(birthday);
});

test('a changed password brings a new session, even when nothing more can be asked', async () => {
  await service.signUp(anna, 'secret');
  const { users } = await start();
  await logIn(users);
  const update = { type: 'password', old_password: sentForm('secret'), password: sentForm('new') };
  service.fault('refused', { path: '/user/info', status: 500, times: 1 });
  const changed = users.changePassword(update, { isOwn: true });
  // A request that is refused meanwhile was sent before the answer came.
  users.markSessionExpired('', users.tokenFor(`${service.address}/1.0/`) ?? '');
  expect(await changed).toMatchObject({ ok: true });
  expect([users.hasUsableCloudSession, users.sessionExpiryCount.value]).toEqual([true, 0]);
  device = await device.reopen();
  const again = (await start()).users;
  expect(again.hasUsableCloudSession).toBe(true);

  // After a reset the token may be that of another account: the service is asked until there is an answer.
  const renewed = await service.logIn(anna, 'new');
  service.fault('unreachable', { path: '/user/info', times: 2 });
  expect(await again.adoptToken(renewed)).toMatchObject({ ok: true });
  expect([again.isSignedIn, again.hasUsableCloudSession]).toEqual([true, false]);
  await vi.waitUntil(() => {
    device.clock.advance(5_000);
    return again.hasUsableCloudSession;
  });

  // The address whose password was reset belongs to somebody else.
  const other = await service.signUp(bea, 'secret');
  service.fault('refused', { path: '/user/info', status: 500, times: 1 });
  await again.adoptToken(other);
  expect(again.currentUser?.email).toBe(anna);
  expect(await again.refreshUserInfo()).toMatchObject({ ok: false });
  expect(again).toMatchObject({ isSessionExpired: true, currentUser: { email: anna } });
  expect(await again.adoptToken(other)).toMatchObject({ ok: true, data: { email: bea } });
});

test('what is changed while an answer is on its way stays, and a sign-out is one after a restart, too', async () => {
  await service.signUp(anna, 'secret');
  const { users } = await start();
  await logIn(users);
  service.fault('late', { path: '/user/info', seconds: 0.2, times: 1 });
  const refresh = users.refreshUserInfo();
  await vi.waitUntil(() => device.http.requests.at(-1)?.url.includes('/user/info'));
  await new Promise(resolve => setTimeout(resolve, 100));
  await users.postJson('user/update/nickname', { nick_name: 'Lily' }, { authorised: true });
  await users.updateProfile(profile => profile.copyWith({ nickname: 'Lily' }));
  await refresh;
  expect(users.currentUser?.nickname).toBe('Lily');

  const last = users.refreshUserInfo();
  expect(await users.signOut()).toBe(true);
  expect(await last).toMatchObject({ ok: false });
  expect([users.currentUser, users.userSettings]).toEqual([null, null]);
  device = await device.reopen();
  expect(await device.secrets.read('auth_token')).toBeNull();
  expect((await start()).users.currentUser).toBeNull();
});

test('the demo session is one after a restart, and asks the service nothing', async () => {
  const { users } = await start();
  const profile = await users.startDemoSession('demo@example.com');
  device = await device.reopen();
  const again = (await start()).users;
  expect(again).toMatchObject({ isSignedIn: true, isDemoSession: true, hasUsableCloudSession: false });
  expect(await again.refreshUserInfo()).toMatchObject({
    ok: true,
    data: { id: profile.id, nickname: '演示账号' },
  });
  expect(await again.updateUserSettings({ emailNotify: true })).toMatchObject({
    data: { emailNotify: true },
  });
  expect(device.http.requests).toEqual([]);
  expect(await again.signOut()).toBe(true);
  expect((await start()).users.isSignedIn).toBe(false);
});

test('a token goes to no other service than its own', async () => {
  await service.signUp(anna, 'secret');
  const { users } = await start();
  await logIn(users);
  expect(users.tokenFor(`${service.address}/1.0/weather/query`)).toEqual(expect.any(String));
  expect(users.tokenFor(`${service.address}0/1.0/weather/query`)).toBeNull();
  const settings = new AppSettings(device.preferences, device.clock);
  const address = 'https://other.example';
  const moved = new UserManager({ device, address, settings, effects: noEffects });
  await moved.load();
  expect(moved).toMatchObject({ isSignedIn: false, isSessionExpired: true });
});
