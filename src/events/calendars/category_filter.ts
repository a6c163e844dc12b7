import { ServiceKey } from '../../app_state/services.ts';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import type { CalendarAccountManager } from './calendar_account_manager.ts';

/**
 * The calendars that the user has singled out: every view of the calendar page shows these alone, also those that are
 * switched off. Empty: what is switched on. It is forgotten when the app ends.
 */
export class CategoryFilter extends ValueNotifier<ReadonlySet<string>> {
  constructor(calendars: Pick<CalendarAccountManager, 'findCalendarCategory' | 'revision'>) {
    super(new Set());
    // Once all singled out calendars are deleted, everything else must come back.
    calendars.revision.listen(() =>
      this.remove([...this.value].filter(id => calendars.findCalendarCategory(id) === null)),
    );
  }

  toggle(id: string): void {
    if (this.value.has(id)) this.remove([id]);
    else this.value = new Set([...this.value, id]);
  }

  remove(ids: readonly string[]): void {
    const rest = [...this.value].filter(id => !ids.includes(id));
    if (rest.length < this.value.size) this.value = new Set(rest);
  }

  clear(): void {
    this.remove([...this.value]);
  }
}

export const categoryFilterKey = new ServiceKey<CategoryFilter>('categoryFilter');
