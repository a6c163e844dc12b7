import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { textForm } from '../../base/text/stored_values.ts';
import { type AccountChanges, CalendarAccount } from '../../events/calendars/calendar_account.ts';
import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import { signInWithBrowser, WrongAccountError } from '../oauth/oauth.ts';
import { AccountRefresh, UnfetchedCalendarsError } from '../sync/account_refresh.ts';
import type { ListedCalendar } from '../sync/calendars_in_step.ts';
import type { OutsideClient, SyncRun } from '../sync/outside_client.ts';
import { Graph, GraphError, outlookSignIn } from './graph.ts';
import { syncOutlookCategory } from './pull_events.ts';

/** Calendars at Outlook. */
export class OutlookClient implements OutsideClient {
  constructor(private readonly services: Services) {}

  async signIn(account: CalendarAccount): Promise<AccountChanges | null> {
    const device = this.services.get(deviceKey);
    // The browser may know several accounts, and would take the last one.
    const extra = { prompt: 'select_account' };
    const tokens = await signInWithBrowser(device, { ...outlookSignIn(device), extra });
    if (!tokens) return null;
    const found = { token: tokens.accessToken, refreshToken: tokens.refreshToken };
    if (account.calendars.length > 0) {
      const asNew = new CalendarAccount({ type: 'outlook', displayName: '', ...found });
      const { ids } = await listCalendars(new Graph(this.services, asNew));
      if (!isSameMailbox(account, ids)) throw new WrongAccountError('请选择原来的 Outlook 账号');
    }
    return found;
  }

  describeError(error: unknown): string | null {
    if (error instanceof UnfetchedCalendarsError)
      return `Outlook 有 ${error.count} 个日历同步失败，请稍后重试`;
    return error instanceof GraphError ? error.message : null;
  }

  isRefusal(error: unknown): boolean {
    return error instanceof GraphError && error.status === 401;
  }

  async refreshCalendars(account: CalendarAccount, run: SyncRun): Promise<void> {
    const { listed, ids } = await listCalendars(new Graph(this.services, account));
    if (run.shouldStop()) return;
    const names = { keyOf: (id: string) => id, idOfNew: ({ href }: ListedCalendar) => href };
    const refresh = new AccountRefresh(this.services, account, run, names);
    // The mailbox may be another one: an earlier version let anybody sign in for an account that was linked.
    if (isSameMailbox(account, ids)) await refresh.removeMissing(ids);
    if (run.shouldStop()) return;
    await refresh.updateCalendars(listed);
    await refresh.pullChanged(listed);
  }

  pullEvents(category: CalendarCategory, account: CalendarAccount, run: SyncRun): Promise<boolean> {
    return syncOutlookCategory(this.services, { category, account, run });
  }
}

/** Whether this is the mailbox of the account: no other one has the same calendars. */
function isSameMailbox({ calendars }: CalendarAccount, ids: readonly string[]): boolean {
  return calendars.some(({ id }) => ids.includes(id));
}

/** Lists the calendars that are shown, and the ids of all: those without a name are not shown. */
async function listCalendars(
  graph: Graph,
): Promise<{ readonly listed: readonly ListedCalendar[]; readonly ids: readonly string[] }> {
  const query = { $select: 'id,name,changeKey,hexColor,canEdit' };
  const found = await graph.list({ path: '/me/calendars', query }).catch(error => {
    const isTold = !(error instanceof GraphError) || [0, 401].includes(error.status);
    throw isTold ? error : new GraphError(error.status, `读取 Outlook 日历列表失败 (${error.status})`);
  });
  const listed = found.flatMap(({ id, name, hexColor, canEdit }) => {
    const displayName = textForm(name) ?? '';
    if (displayName === '') return [];
    const [, digits] = /^#([\da-f]{6})$/i.exec(textForm(hexColor) ?? '') ?? [];
    return {
      href: textForm(id) ?? '',
      displayName,
      // The version that Outlook gives a calendar does not change with its events.
      ctag: '',
      writable: canEdit !== false,
      color: digits ? Number.parseInt(`ff${digits}`, 16) : null,
    };
  });
  return { listed, ids: found.map(({ id }) => textForm(id) ?? '') };
}
