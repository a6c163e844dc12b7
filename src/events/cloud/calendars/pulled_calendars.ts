import type { PulledEdit, PulledRow } from '../../../cloud/cloud_kind.ts';
import {
  canonicalBuiltInId,
  isPresetAccountId,
  normalizeBuiltInFlags,
  starterCategoryTemplates,
} from '../../calendars/built_in_calendars.ts';
import type { CalendarCategory } from '../../calendars/calendar_category.ts';
import { withDeletionsOf, withoutDeletionsOf } from '../../calendars/deleted_starters.ts';
import { inStep } from '../../model/sync_record.ts';
import { categoryFromCloudForm } from './calendar_form.ts';

/** Calendars that the cloud brings, on top of what is stored. */
export class PulledCalendars implements PulledEdit<CalendarCategory> {
  /** Calendars to be deleted, with those of their events that the cloud knew. */
  readonly removed: CalendarCategory[] = [];
  /** Calendars to be sent again: the cloud has lost something of them. */
  readonly returned: CalendarCategory[] = [];

  constructor(public calendars: readonly CalendarCategory[]) {}

  find(row: PulledRow): CalendarCategory | null {
    const own = this.calendars.filter(({ accountId }) => isPresetAccountId(accountId));
    const unnamed = own.filter(({ remoteId }) => remoteId.trim() === '');
    return (
      own.find(({ remoteId }) => remoteId.trim() === row.id) ??
      unnamed.find(({ id }) => id === row.clientId) ??
      // Every device has the calendars that come with the app, which once had other ids elsewhere.
      unnamed.find(
        category => row.data !== null && isSameBuiltIn(category, categoryFromCloudForm(row, null)),
      ) ??
      null
    );
  }

  put(category: CalendarCategory, present: CalendarCategory | null, isUnsent: boolean): void {
    const isTaken = !present && this.calendars.some(({ id }) => id === category.id);
    const whole = present
      ? withDeletionsOf(category, [category, withoutDeletionsOf(present, this.calendars)])
      : category;
    const isReturned = (whole.ctag ?? '') !== (category.ctag ?? '');
    const marked = normalizeBuiltInFlags(
      whole.copyWith({
        id: isTaken ? crypto.randomUUID() : category.id,
        ...(isUnsent || isReturned ? { syncStatus: 'pending' } : inStep),
      }),
    );
    if (isReturned) this.returned.push(marked);
    const next = this.calendars.findIndex(other => isYounger(other, marked));
    this.calendars = present
      ? this.calendars.map(other => (other === present ? marked : other))
      : this.calendars.toSpliced(next < 0 ? this.calendars.length : next, 0, marked);
    if (!present) this.noteReturn(marked);
  }

  remove(_: PulledRow, present: CalendarCategory | null): void {
    if (present) this.removed.push(present);
  }

  /** Takes out the note that the calendar was deleted: no device has to know that any more. */
  private noteReturn(category: CalendarCategory): void {
    this.calendars = this.calendars.map(other => {
      const changed = withoutDeletionsOf(other, [category]);
      if (changed === other) return other;
      const marked = changed.copyWith({ syncStatus: 'pending' });
      this.returned.push(marked);
      return marked;
    });
  }
}

function isSameBuiltIn(one: CalendarCategory, other: CalendarCategory): boolean {
  const id = canonicalBuiltInId(one);
  if (id !== null) return id === canonicalBuiltInId(other);
  return one.isSystem && other.isSystem && one.accountId === other.accountId && one.name === other.name;
}

/** The user's own calendars stand after those that came with the app, in the order in which they were made anywhere. */
function isYounger(one: CalendarCategory, other: CalendarCategory): boolean {
  if (one.accountId !== other.accountId) return false;
  if (one.isSystem) return other.isSystem && placeOf(one) > placeOf(other);
  return other.isSystem || (other.createdAt !== null && one.createdAt?.isAfter(other.createdAt) === true);
}

/** The place that a starter has in the list of a new device. */
function placeOf(category: CalendarCategory): number {
  return starterCategoryTemplates.findIndex(({ id }) => id === canonicalBuiltInId(category));
}
