import { ServiceKey } from '../../app_state/services.ts';
import type { MenuEntry } from '../../ui_common/menus/menu_section.ts';
import type { CalendarAccount } from './calendar_account.ts';
import type { CalendarCategory } from './calendar_category.ts';

/** What can be done with one account beside deleting it. */
export interface AccountActions {
  /** Fetches all calendars of the account. */
  update?(): Promise<void>;
  edit?(): void;
  /** Shows the changes that its server does not have; missing when there are none. */
  showUnsent?(): void;
  /** Signs in again. */
  reauthorize?(): Promise<void>;
}

/**
 * What folders further up can do with calendars. They join at start, and what nobody can do is not offered:
 * `Object.assign(services.get(calendarActionsKey), { exportCalendar })`
 */
export interface CalendarActions {
  /** Fetches the calendar from where it comes from. */
  updateCalendar?(category: CalendarCategory): Promise<void>;
  importInto?(category: CalendarCategory): Promise<void>;
  exportCalendar?(category: CalendarCategory): Promise<void>;
  importSystemCalendar?(onLinked?: () => void): Promise<void>;
  addAccount?(): void;
  accountActions?(account: CalendarAccount): AccountActions;
  importFromFile?(): Promise<void>;
}

export const calendarActionsKey = new ServiceKey<CalendarActions>('calendarActions');

type Run = () => unknown;

/** The menu entries that somebody can carry out. All others are left out. */
export function offeredActions(
  entries: readonly (Omit<MenuEntry<Run>, 'value'> & { readonly value: Run | false | undefined })[],
): readonly MenuEntry<Run>[] {
  return entries.flatMap(({ value, ...entry }) => (value ? [{ ...entry, value }] : []));
}
