import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { usageEventsKey } from '../../app_state/usage_events.ts';
import { syncQueueManagerKey } from '../../cloud/queue/sync_queue_manager.ts';
import { type AccountChanges, CalendarAccount } from '../../events/calendars/calendar_account.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { HttpError } from '../../platform/http.ts';
import { loadingOverlayKey } from '../../ui_common/feedback/loading_overlay.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { SignInOutageError, WrongAccountError } from '../oauth/oauth.ts';
import { accountSyncKey } from '../sync/account_sync.ts';

interface SignInTexts {
  /** The name of a new account, before the address that it belongs to. */
  readonly name: string;
  /** What the user reads while signing in. */
  readonly linking: string;
  readonly renewing: string;
  readonly turnedAway: string;
  readonly linked: string;
  readonly renewed: string;
  /** Why something has failed. Where one of these is missing, the client says it. */
  readonly refused?: string;
  readonly notFetched?: string;
  readonly notRenewed?: string;
  /** What the user reads instead where one account of the kind is linked already, and there can be no other. */
  readonly onlyOne?: string;
}

/** What the user reads of accounts that are linked by signing in at the service itself. */
const signInTexts = {
  google: {
    name: 'Google 日历',
    linking: '正在连接 Google 账号...',
    renewing: '正在连接 Google 账号...',
    turnedAway: 'Google 登录已取消',
    linked: 'Google 日历授权成功',
    renewed: 'Google 授权已更新',
    onlyOne: '当前版本每台设备暂支持关联一个 Google 账号',
  },
  outlook: {
    name: 'Outlook 日历',
    linking: '正在连接 Outlook 账号...',
    renewing: '正在更新授权...',
    turnedAway: 'Outlook授权取消',
    linked: 'Outlook授权成功',
    renewed: 'Outlook授权已更新',
    refused: 'Outlook授权失败',
    notFetched: 'Outlook 已关联，日历同步未完成，请稍后重试',
    notRenewed: 'Outlook授权更新失败，请稍后重试',
  },
} satisfies Readonly<Record<string, SignInTexts>>;

type SignInType = keyof typeof signInTexts;

/** Lets the user sign in, and fetches the new account for the first time. */
export async function linkAccount(
  services: Services,
  type: SignInType,
  onLinked?: () => void,
): Promise<void> {
  const texts: SignInTexts = signInTexts[type];
  const { name, onlyOne = '' } = texts;
  const { accounts } = services.get(calendarAccountManagerKey);
  if (onlyOne && accounts.some(account => account.type === type)) {
    services.get(toastCenterKey).showToast(`${onlyOne}，请在已关联账号中重新授权`);
    return;
  }
  const opened = new CalendarAccount({ type, displayName: name });
  const found = await signIn(services, opened, texts, texts.linking);
  if (!found) return;
  const displayName = found.email ? `${name} (${found.email})` : name;
  const account = opened.copyWith({ ...found, displayName });
  if (!(await storedOrTold(services, () => addLinkedAccount(services, account)))) return;
  onLinked?.();
  await fetchAccount(services, account, texts.linked, texts.notFetched);
}

/** Lets the user sign in again for an account whose permission has ended. */
export async function reauthorizeAccount(
  services: Services,
  account: CalendarAccount,
  type: SignInType,
): Promise<void> {
  const texts: SignInTexts = signInTexts[type];
  const failed = { ...texts, unreachable: texts.notRenewed };
  const found = await signIn(services, account, failed, texts.renewing);
  if (!found) return;
  const calendars = services.get(calendarAccountManagerKey);
  const store = () => calendars.updateAccount(account.id, current => current.copyWith(found));
  if (!(await storedOrTold(services, store))) return;
  // Changes that were refused to the old permission may arrive now.
  services.get(syncQueueManagerKey).retryFailedTasks();
  await fetchAccount(services, account, texts.renewed, texts.notRenewed);
}

export async function addLinkedAccount(services: Services, account: CalendarAccount): Promise<void> {
  await services.get(calendarAccountManagerKey).addAccount(account);
  services.get(usageEventsKey).record('add_calendar_account', { type: account.type });
}

/** Lets the user in. Null when nobody came in, which the user has been told. */
async function signIn(
  services: Services,
  account: CalendarAccount,
  { turnedAway, refused, unreachable }: SignInTexts & { readonly unreachable?: string | undefined },
  waiting: string,
): Promise<AccountChanges | null> {
  let cancel = () => {};
  const cancelled = new Promise<null>(resolve => {
    cancel = () => {
      services.get(deviceKey).browserSignIns.giveUp();
      resolve(null);
    };
  });
  const signingIn = () => Promise.race([services.get(accountSyncKey).signIn(account), cancelled]);
  try {
    const found = await services.get(loadingOverlayKey).showWhile(waiting, signingIn, cancel);
    if (!found) services.get(toastCenterKey).showErrorToast(turnedAway);
    return found;
  } catch (error) {
    const isReached = !(error instanceof HttpError || error instanceof SignInOutageError);
    const text = (!isReached && unreachable) || refused;
    await tellFailure(services, account, error, error instanceof WrongAccountError ? error.message : text);
    return null;
  }
}

async function fetchAccount(
  services: Services,
  account: CalendarAccount,
  done: string,
  failed: string | undefined,
): Promise<void> {
  try {
    await services.get(accountSyncKey).syncAccountOnce(account, { force: true });
    services.get(toastCenterKey).showSuccessToast(done);
  } catch (error) {
    await tellFailure(services, account, error, failed);
  }
}

async function tellFailure(
  services: Services,
  { type }: CalendarAccount,
  error: unknown,
  text: string | undefined,
): Promise<void> {
  console.error(`[linkAccount] ${type}:`, error);
  services
    .get(toastCenterKey)
    .showErrorToast(text ?? (await services.get(accountSyncKey).describeError(type, error)));
}
