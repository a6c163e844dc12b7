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
  const find = (id: string) => stored.find(account => account.id === id);
  const starters = defaultAccountCategories(now);
  const specials = specialAccountCategories(now);

  const storedDefault = find(defaultAccountId);
  // A starter that is missing was deleted; only the default calendar must be there.
  let defaultAccount = storedDefault
    ? complete(
        storedDefault,
        starters.filter(({ id }) => id === defaultCategoryId),
      )
    : new CalendarAccount({
        id: defaultAccountId,
        type: 'local',
        displayName: '我的日历',
        calendars: starters,
      });

  const storedSpecial = find(specialAccountId);
  let specialAccount = storedSpecial
    ? complete(storedSpecial, specials)
    : new CalendarAccount({
        id: specialAccountId,
        type: 'local',
        displayName: '专题日历',
        calendars: specials,
      });

  if (!storedSpecial && !unreadIds.has(specialAccountId)) {
    [defaultAccount, specialAccount] = moveSpecialCalendars(defaultAccount, specialAccount);
  }

  const subscriptions =
    find(subscriptionAccountId) ??
    new CalendarAccount({ id: subscriptionAccountId, type: 'subscription', displayName: '其他订阅' });
  const builtIn = [defaultAccount, specialAccount, subscriptions];
  return [...builtIn, ...stored.filter(({ id }) => builtIn.every(account => account.id !== id))];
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

/** Before there was an account for them, they stood among the user's own. They stay as the user has set them. */
function moveSpecialCalendars(
  from: CalendarAccount,
  to: CalendarAccount,
): [CalendarAccount, CalendarAccount] {
  const isSpecial = ({ id }: CalendarCategory) => ownerOfBuiltIn(id) === specialAccountId;
  const moved = from.calendars.filter(isSpecial);
  if (moved.length === 0) return [from, to];
  const calendars = to.calendars.map(category => {
    const existing = moved.find(({ id }) => id === category.id);
    return existing ? normalizeBuiltInFlags(existing.copyWith({ accountId: to.id })) : category;
  });
  console.info(`CalendarAccountManager: 迁移虚拟分类到专题日历: ${moved.map(({ id }) => id)}`);
  return [
    from.copyWith({ calendars: from.calendars.filter(category => !isSpecial(category)) }),
    to.copyWith({ calendars }),
  ];
}
