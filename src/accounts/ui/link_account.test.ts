import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { CalendarAccount } from '../../events/calendars/calendar_account.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { calendarActionsKey } from '../../events/calendars/calendar_actions.ts';
import { goOn } from '../../form_parts/drafts/fixtures/go_on.ts';
import { formDraftsKey } from '../../form_parts/drafts/form_drafts.ts';
import { HttpError } from '../../platform/http.ts';
import { loadingOverlayKey } from '../../ui_common/feedback/loading_overlay.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { accountSyncKey } from '../sync/account_sync.ts';
import type { OutsideClient } from '../sync/outside_client.ts';
import { CalendarAccountFormState } from './account_form.ts';
import { linkAccount, reauthorizeAccount } from './link_account.ts';
import { SelectAccountListState } from './select_account_list_widget.ts';

let device: TestDevice;
let services: Services;
/** A service that lets everybody in, unless a test says something else. */
let client: {
  [Name in 'signIn' | 'refreshCalendars']: ReturnType<typeof vi.fn<Required<OutsideClient>[Name]>>;
};

beforeEach(async () => {
  for (const level of ['info', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
  device = await createTestDevice();
  services = await startServices(device);
  client = { signIn: vi.fn(async () => ({})), refreshCalendars: vi.fn(async () => {}) };
  for (const type of ['caldav', 'google', 'outlook'] as const) {
    services.get(accountSyncKey).addClient(type, async () => ({
      ...client,
      pullEvents: async () => true,
      describeError: error => (error instanceof Error ? error.message : ''),
    }));
  }
});
afterEach(() => device.dispose());

const linked = () => services.get(calendarAccountManagerKey).accounts.slice(3);
const toast = () => services.get(toastCenterKey).toast.value?.text;

test('only kinds of account that somebody can fetch are offered', () => {
  const { kinds } = new SelectAccountListState({ services, onLinked() {} });
  expect([kinds.length, kinds[0]?.title, kinds.at(-1)?.title]).toEqual([10, 'iCloud', 'CalDAV 账号']);
});

test.each([
  ['google', { email: 'lin@example.com' }, null, ['Google 日历 (lin@example.com)'], 'Google 日历授权成功'],
  ['google', null, null, [], 'Google 登录已取消'],
  ['google', new Error('Google 账号没有可用日历'), null, [], 'Google 账号没有可用日历'],
  ['google', {}, new Error('网络中断'), ['Google 日历'], '网络中断'],
  ['outlook', { token: 'access' }, null, ['Outlook 日历'], 'Outlook授权成功'],
  ['outlook', null, null, [], 'Outlook授权取消'],
  ['outlook', new Error('400'), null, [], 'Outlook授权失败'],
  ['outlook', {}, new Error('503'), ['Outlook 日历'], 'Outlook 已关联，日历同步未完成，请稍后重试'],
] as const)('%s answers %o, then %o', async (type, answer, failure, names, text) => {
  if (answer instanceof Error) client.signIn.mockRejectedValue(answer);
  else client.signIn.mockResolvedValue(answer);
  if (failure) client.refreshCalendars.mockRejectedValue(failure);
  await linkAccount(services, type);
  expect([linked().map(({ displayName }) => displayName), toast()]).toEqual([names, text]);
});

test('a user who does not come back from the browser can give up', async () => {
  client.signIn.mockReturnValue(new Promise(() => {}));
  const linking = linkAccount(services, 'outlook');
  services.get(loadingOverlayKey).status.value?.cancel?.();
  await linking;
  expect([linked(), toast()]).toEqual([[], 'Outlook授权取消']);
});

test('a second Google account is refused, and the first can be authorised again', async () => {
  client.signIn.mockResolvedValueOnce({ token: 'old' }).mockResolvedValueOnce({ token: 'new' });
  await linkAccount(services, 'google');
  await linkAccount(services, 'google');
  expect(toast()).toBe('当前版本每台设备暂支持关联一个 Google 账号，请在已关联账号中重新授权');
  const [account] = linked();
  const actions = account && services.get(calendarActionsKey).accountActions?.(account);
  expect(Object.keys(actions ?? {})).toEqual(['update', 'reauthorize']);
  await actions?.reauthorize?.();
  expect([linked(), toast()]).toMatchObject([[{ token: 'new' }], 'Google 授权已更新']);
});

test('who signs in anew without a network hears so', async () => {
  await linkAccount(services, 'outlook');
  const [account] = linked();
  client.signIn.mockRejectedValueOnce(new HttpError('unreachable', ''));
  if (account) await reauthorizeAccount(services, account, 'outlook');
  expect(toast()).toBe('Outlook授权更新失败，请稍后重试');
});

test('an account is stored once its server has let the user in, and its password lies nowhere before', async () => {
  const form = new CalendarAccountFormState(services, { preset: 'icloud' });
  expect([await form.save(), form.errorOf('server'), form.errorOf('password')]).toEqual([
    false,
    '',
    '密码不能为空',
  ]);
  const server = 'https://lin:open-sesame@caldav.icloud.com';
  form.change({ server, username: ' lin ', password: 'open-sesame' });
  client.signIn.mockRejectedValueOnce(new Error('用户名或密码错误'));
  expect([await form.save(), form.error, linked()]).toEqual([false, '用户名或密码错误', []]);

  expect(JSON.stringify(services.get(formDraftsKey).read('account_icloud'))).not.toContain('open-sesame');
  const next = goOn(new CalendarAccountFormState(services, { preset: 'icloud' }));
  expect(next.fields).toMatchObject({ username: 'lin', password: '' });
  next.change({ password: 'open-sesame' });
  client.signIn.mockResolvedValueOnce({ url: 'https://p42-caldav.icloud.com/' });
  expect(await next.save()).toBe(true);
  expect(linked()).toMatchObject([
    {
      displayName: 'iCloud 日历',
      username: 'lin',
      password: 'open-sesame',
      url: 'https://p42-caldav.icloud.com/',
    },
  ]);
  expect(new CalendarAccountFormState(services, { preset: 'icloud' }).left?.offered).toBeNull();
});

test('the server of an account is asked only when its address, user or password is new', async () => {
  const calendars = services.get(calendarAccountManagerKey);
  const access = { server: 'https://dav.example.com', username: 'lin', password: 'open-sesame' };
  await calendars.addAccount(
    new CalendarAccount({ id: 'home', type: 'caldav', displayName: '家', ...access }),
  );
  const form = () => new CalendarAccountFormState(services, { accountId: 'home' });
  client.signIn.mockRejectedValue(new HttpError('unreachable', ''));
  const named = form();
  named.change({ displayName: '家里' });
  expect([await named.save(), linked()[0]?.displayName]).toEqual([true, '家里']);

  // The password is pasted with a blank too many, or with one that belongs to it.
  for (const right of ['tulip', ' rose ']) {
    client.signIn.mockImplementation(async ({ password }) => {
      if (password !== right) throw new Error('用户名或密码错误');
      return {};
    });
    const moved = form();
    moved.change({ password: right === 'tulip' ? 'tulip ' : right });
    expect([await moved.save(), linked()[0]?.password]).toEqual([true, right]);
  }
});
