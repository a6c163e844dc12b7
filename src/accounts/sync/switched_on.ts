import { Debouncer } from '../../base/async/debouncer.ts';
import type { Clock } from '../../base/time/clock.ts';
import { subscriptionAccountId } from '../../events/calendars/built_in_calendars.ts';
import type { CalendarAccountManager } from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import type { AccountSync } from './account_sync.ts';

/** Several calendars are often switched on one after the other, and fetched together after this time. */
const pause = 2_000;

/**
 * Fetches calendars that were switched on, or have arrived with an account of the product's own: nobody has done so
 * before.
 */
export function pullWhenSwitchedOn(
  calendars: Pick<CalendarAccountManager, 'allCalendarCategories' | 'revision'>,
  sync: Pick<AccountSync, 'pullCategories'>,
  clock: Clock,
): void {
  const areFetched = () =>
    new Map(calendars.allCalendarCategories.map(category => [keyOf(category), category.isEnabled]));
  let wereFetched = areFetched();
  const switchedOn = new Set<string>();
  const pull = new Debouncer(clock, pause, () => {
    const meant = calendars.allCalendarCategories.filter(category => switchedOn.has(keyOf(category)));
    switchedOn.clear();
    return sync.pullCategories(meant, { force: true });
  });
  calendars.revision.listen(() => {
    const changed = calendars.allCalendarCategories.filter(
      category => category.isEnabled && !(wereFetched.get(keyOf(category)) ?? !hasArrived(category)),
    );
    wereFetched = areFetched();
    for (const category of changed) switchedOn.add(keyOf(category));
    if (changed.length > 0) pull.schedule();
  });
}

/**
 * Whether a subscription has come from the cloud. Whoever subscribes here has the events with it, and the cloud does
 * not know it yet.
 */
function hasArrived({ accountId, remoteId }: CalendarCategory): boolean {
  return accountId === subscriptionAccountId && remoteId !== '';
}

function keyOf({ accountId, id }: CalendarCategory): string {
  return JSON.stringify([accountId, id]);
}
