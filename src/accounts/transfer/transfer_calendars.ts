import type { CalendarAccountType } from '../../app_state/enumerations.ts';
import { canonicalJson } from '../../base/text/canonical_json.ts';
import type { CalendarAccountManager } from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import { TransferError } from './transfer_error.ts';

type Calendars = Pick<CalendarAccountManager, 'accounts' | 'findAccount'>;

const movableTypes: readonly CalendarAccountType[] = ['local', 'google', 'outlook', 'caldav'];

/** The one calendar of this id, when events can leave it and come in. Fails otherwise. */
export function resolveTransferCategory(calendars: Calendars, id: string): CalendarCategory {
  const found = calendars.accounts.flatMap(account =>
    account.calendars.filter(category => category.id === id),
  );
  const [category] = found;
  if (!category || found.length > 1) {
    throw new TransferError('日历标识在多个账号中重复或日历已不存在，当前无法安全移动');
  }
  if (isMovableCategory(calendars, category)) return category;
  throw new TransferError('原日历需允许删除，目标日历需允许创建；只读或未接入写入的日历不能移动');
}

export function isMovableCategory(calendars: Calendars, category: CalendarCategory): boolean {
  const { isWritable, isEnabled, accountId } = category;
  if (!isWritable || !isEnabled || accountId === 'special_account') return false;
  const account = calendars.findAccount(accountId);
  return account !== null && movableTypes.includes(account.type);
}

/** Names whose calendar this is, and where. Once that is another text, a move that was begun does not go on. */
export function accountIdentity(calendars: Calendars, { id, accountId }: CalendarCategory): string {
  const account = calendars.findAccount(accountId);
  return canonicalJson({
    account: accountId,
    type: account?.type ?? null,
    username: account?.username || null,
    server: account?.url || account?.server || null,
    calendar: id,
  });
}
