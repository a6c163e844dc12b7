import { expect, onTestFinished, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { TestService } from '../../../tests/servers/test_service.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import type { PickedDate } from '../../calendar_core/lunar/picked_date.ts';
import { userManagerKey } from '../../cloud/session/user_manager.ts';
import { lifeSettingsKey } from '../../tools/progress/life_settings.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { AddressKind } from '../credentials/address_kinds.ts';
import { loginWithEmail } from '../sign_in/sign_in_requests.ts';
import { type AccountQuestions, AccountState } from './account_state.ts';

const addresses = { email: 'anna@example.com', phone: '13800000000' };
const password = 'secret1';
const anchor = { getBoundingClientRect: () => new DOMRect() };
const lunarBirthday: PickedDate = { year: 1989, month: 12, day: 24, isLunar: true, isLeapMonth: false };

/** Starts a service at which Anna has an account with an e-mail address and a phone. */
async function startService() {
  const clock = { instant: Date.now() };
  const service = await TestService.start({ clock });
  onTestFinished(() => service[Symbol.asyncDispose]());
  const codeFor = async (kind: AddressKind) => {
    const address = addresses[kind];
    clock.instant += 60_000;
    await service.ask(`POST /user/${kind === 'phone' ? 'sms' : 'email'}_code`, {
      [kind]: address,
      from: '4',
    });
    return service.codeFor(address);
  };
  const token = await service.signUp(addresses.email, password);
  const { phone } = addresses;
  await service.ask('POST /user/bind/phone', { phone, code: await codeFor('phone') }, token);
  return { service, codeFor };
}

/** One of Anna's devices, with the account in sight. */
async function openAccount({ service, codeFor }: Awaited<ReturnType<typeof startService>>) {
  vi.spyOn(console, 'info').mockReturnValue();
  const device = await createTestDevice({ service: service.address, now: DateTime.wall(2026, 12, 30, 10) });
  onTestFinished(() => device.dispose());
  const services = await startServices(device);
  const users = services.get(userManagerKey);
  await loginWithEmail(users, addresses.email, password);
  const questions: AccountQuestions = {
    askAboutBirthday: async () => 'select',
    pickBirthday: async () => lunarBirthday,
    askForCode: codeFor,
    askToDelete: async () => password,
  };
  const onLeft = vi.fn();
  const account = new AccountState({ services, look: 'page', questions, onLeft });
  account.attach(() => {});
  const said = () => services.get(toastCenterKey).overlayToast.value?.text;
  return { device, services, users, questions, account, onLeft, said };
}

/** Waits for the next dialog and answers it. */
async function answerDialog(services: Awaited<ReturnType<typeof startServices>>, answer: string | boolean) {
  const { content } = await vi.waitUntil(() => services.get(presenterKey).layers.find(layer => layer.open));
  if (content.kind === 'textInput') content.answer(String(answer));
  if (content.kind === 'confirm') content.answer(answer === true);
}

test('what the service has unbound is gone, though it does not answer again, and the last way to sign in stays', async () => {
  const anna = await startService();
  const { account, said } = await openAccount(anna);
  anna.service.fault('refused', { path: '/user/info', status: 500 });
  await account.change('phone', anchor);
  expect([said(), account.user?.phone]).toEqual(['已解绑', '']);
  await account.change('email', anchor);
  expect([said(), account.user?.email]).toEqual(['不能解绑最后一个绑定方式', addresses.email]);
});

test('what another device has unbound is seen when the service refuses the rest', async () => {
  const anna = await startService();
  const [here, elsewhere] = [await openAccount(anna), await openAccount(anna)];
  await elsewhere.account.change('phone', anchor);
  await here.account.change('email', anchor);
  expect([here.said(), here.account.user?.phone, here.account.user?.email]).toEqual([
    '不能解绑最后一个绑定方式',
    '',
    addresses.email,
  ]);
});

test.each<[string, (app: Awaited<ReturnType<typeof openAccount>>) => unknown]>([
  ['closed', ({ account }) => account.close()],
  ['of nobody any more', ({ users }) => users.signOut()],
  ['of a session that has ended', ({ users }) => users.markSessionExpired()],
])('an answer that comes when the view is %s changes nothing', async (_, happen) => {
  const anna = await startService();
  const app = await openAccount(anna);
  const ask = vi.spyOn(app.users, 'postJson');
  const late = async () => {
    await happen(app);
    return '123456';
  };
  Object.assign(app.questions, { askForCode: late, askToDelete: late });
  await app.account.change('phone', anchor);
  expect(ask).not.toHaveBeenCalled();
});

test.each([
  ['is told what leaves the device', false],
  ['with a session that has ended is asked: nobody knows what the service still has', true],
])('whoever signs out %s', async (_, hasEnded) => {
  const { account, users, services, onLeft } = await openAccount(await startService());
  if (hasEnded) {
    users.markSessionExpired();
    // The question about the ended session is answered with 稍后处理.
    await answerDialog(services, false);
  }
  await Promise.all([account.signOut(), answerDialog(services, false)]);
  expect([users.currentUser?.email, onLeft.mock.calls]).toEqual([addresses.email, []]);
  await Promise.all([account.signOut(), answerDialog(services, true)]);
  expect([users.currentUser, onLeft.mock.calls]).toEqual([null, [[]]]);
});

test('a nickname is there after a restart without the service', async () => {
  const anna = await startService();
  const { account, device, services, said } = await openAccount(anna);
  const changed = account.change('nickname', anchor);
  await answerDialog(services, 'Lily');
  await changed;
  expect(said()).toBe('昵称已保存');
  anna.service.fault('unreachable');
  const reopened = await startServices(await device.reopen());
  expect(reopened.get(userManagerKey).currentUser?.nickname).toBe('Lily');
});

test('a birthday that was set without the service reaches the account and its other devices', async () => {
  const anna = await startService();
  const [here, elsewhere] = [await openAccount(anna), await openAccount(anna)];
  const endFault = anna.service.fault('unreachable');
  const changed = here.account.change('birthday', anchor);
  await answerDialog(here.services, false);
  await changed;
  endFault();
  await here.users.refreshUserInfo();
  await elsewhere.users.refreshUserInfo();
  expect(here.account.birthday).toEqual(lunarBirthday);
  expect(elsewhere.services.get(lifeSettingsKey).loadUserBirthday()).toEqual(lunarBirthday);
});

test('a deleted account is gone at the service, and its birthday here, which the next page says once', async () => {
  const anna = await startService();
  const { account, users, onLeft, services, device } = await openAccount(anna);
  await services.get(lifeSettingsKey).saveUserBirthday(lunarBirthday);
  await account.deleteAccount();
  expect([onLeft.mock.calls.length, users.currentUser, account.birthday]).toEqual([1, null, null]);
  const { errcode } = await anna.service.ask('GET /user/check/email', { email: addresses.email });
  expect(errcode).toBe(0);

  const toldAtStart = async () => (await startServices(device)).get(toastCenterKey).toast.value?.text;
  expect([await toldAtStart(), await toldAtStart()]).toEqual(['账号已删除', undefined]);
});
