import type { DateTime } from '../../base/time/date_time.ts';
import {
  defaultAccountCategories,
  defaultAccountId,
  defaultCategoryId,
  normalizeBuiltInFlags,
  ownerOfBuiltIn,
  specialAccountCategories,
  specialAccountId,
  subscriptionAccountId,
} from './built_in_calendars.ts';
import { CalendarAccount } from './calendar_account.ts';
import type { CalendarCategory } from './calendar_category.ts';

/**
 * All accounts in their order: first those that every installation has, made or mended where the stored ones lack
 * something. An account that needed nothing is the very object that was handed in.
 */
export function withBuiltInAccounts(
  stored: readonly CalendarAccount[],
  unreadIds: ReadonlySet<string>,
  now: DateTime,
): readonly CalendarAccount[] {
  const hasSpecial = unreadIds.has(specialAccountId) || stored.some(({ id }) => id === specialAccountId);
  const accounts = hasSpecial ? stored : separateSpecialCalendars(stored);
  const find = (id: string) => accounts.find(account => account.id === id);
  const starters = defaultAccountCategories(now);
  const specials = specialAccountCategories(now);
  const builtIn = [
    // Of the starters only the default one must be there: the others may have been deleted.
    complete(
      find(defaultAccountId) ?? defaultAccount(starters),
      starters.filter(({ id }) => id === defaultCategoryId),
    ),
    complete(find(specialAccountId) ?? specialAccount(specials), specials),
    find(subscriptionAccountId) ??
      new CalendarAccount({ id: subscriptionAccountId, type: 'subscription', displayName: '其他订阅' }),
  ];
  return [...builtIn, ...accounts.filter(({ id }) => builtIn.every(account => account.id !== id))];
}

function defaultAccount(calendars: readonly CalendarCategory[]): CalendarAccount {
  return new CalendarAccount({ id: defaultAccountId, type: 'local', displayName: '我的日历', calendars });
}

function specialAccount(calendars: readonly CalendarCategory[]): CalendarAccount {
  return new CalendarAccount({ id: specialAccountId, type: 'local', displayName: '专题日历', calendars });
}

function complete(account: CalendarAccount, required: readonly CalendarCategory[]): CalendarAccount {
  const calendars = account.calendars.map(normalizeBuiltInFlags);
  const missing = required.filter(({ id }) => calendars.every(category => category.id !== id));
  for (const { id, name } of missing) {
    console.info(`CalendarAccountManager: 补全缺失系统分类(${account.displayName}): ${name} (${id})`);
  }
  const isComplete =
    missing.length === 0 && calendars.every((category, at) => category === account.calendars[at]);
  return isComplete ? account : account.copyWith({ calendars: [...calendars, ...missing] });
}

/**
 * Moves the special calendars out of the user's own account, where they stood before there was an account for them.
 * They stay as the user has set them.
 */
function separateSpecialCalendars(stored: readonly CalendarAccount[]): readonly CalendarAccount[] {
  const isSpecial = ({ id }: CalendarCategory) => ownerOfBuiltIn(id) === specialAccountId;
  const from = stored.find(({ id }) => id === defaultAccountId);
  const special = from?.calendars.filter(isSpecial) ?? [];
  if (!from || special.length === 0) return stored;
  console.info(`CalendarAccountManager: 迁移虚拟分类到专题日历: ${special.map(({ id }) => id)}`);
  const rest = from.copyWith({ calendars: from.calendars.filter(category => !isSpecial(category)) });
  return [
    ...stored.map(account => (account === from ? rest : account)),
    specialAccount(special.map(category => category.copyWith({ accountId: specialAccountId }))),
  ];
}
