/*
 * Keeps the list of holidays in memory in step with holiday.db. Changes run through a StoreQueue:
 * each writes to the database first and then passes a new list to show, which sorts it, builds a
 * new calendar and raises the revision. Readers use the list and the calendar directly and learn
 * from the revision that both were replaced. load has to finish before the stored holidays can be
 * seen.
 */
import type { DataStore } from '../../app_state/data_store.ts';
import type { ChangeEffects } from '../../app_state/effects.ts';
import { ServiceKey } from '../../app_state/services.ts';
import { RevisionCounter } from '../../base/change/change_notifier.ts';
import type { Databases } from '../../platform/sqlite.ts';
import { StoreQueue } from '../../storage/store_queue.ts';
import { HolidayCalendar } from './holiday_calendar.ts';
import { HolidayDatabase } from './holiday_database.ts';
import { type HolidayChanges, HolidayItem } from './holiday_item.ts';
import { compareHolidays } from './holiday_order.ts';

export const holidayManagerKey = new ServiceKey<HolidayManager>('holidayManager');

/** The holidays of the calendar: the built-in ones and the user's own. */
export class HolidayManager implements DataStore {
  readonly label = 'HolidayManager';
  readonly contents = { 'holiday.db': '节日' };
  readonly revision = new RevisionCounter();
  private list: readonly HolidayItem[] = [];
  private days = new HolidayCalendar([]);
  private readonly database: HolidayDatabase;
  private readonly changes: StoreQueue;

  constructor(databases: Databases, effects: ChangeEffects) {
    this.database = new HolidayDatabase(databases);
    // Replaces the whole list with what the file holds, through the same path as a change.
    const read = async () => this.show(await this.database.readAll());
    this.changes = new StoreQueue(this.label, read, effects);
  }

  /** All holidays, sorted by `compareHolidays`. */
  get holidays(): readonly HolidayItem[] {
    return this.list;
  }

  /**
   * Ask for it anew after a revision: an earlier calendar goes on giving the days of the earlier
   * list.
   */
  get calendar(): HolidayCalendar {
    return this.days;
  }

  load(): Promise<void> {
    return this.changes.load();
  }

  finishWrites(): Promise<void> {
    return this.changes.finishWrites();
  }

  findById(id: number): HolidayItem | null {
    return this.list.find(holiday => holiday.id === id) ?? null;
  }

  create(values: HolidayChanges): Promise<HolidayItem> {
    return this.changes.run(async () => {
      const holiday = new HolidayItem(values);
      // The id exists only after the insert, so the item to show is a copy that carries it.
      const created = holiday.copyWith({ id: await this.database.insert(holiday) });
      this.show([...this.list, created]);
      return created;
    });
  }

  /** Changes only the given values. False when the holiday does not exist any more. */
  update(id: number, values: HolidayChanges): Promise<boolean> {
    return this.changes.run(async () => {
      // Looked up inside the queued task, so the values are laid over the holiday as it is when
      // the task runs, not as it was when update was called.
      const changed = this.findById(id)?.copyWith(values);
      if (!changed) return false;
      // Stored before it is shown. If this fails, the list and the revision stay as they were.
      await this.database.update(changed);
      this.show(this.list.map(holiday => (holiday.id === id ? changed : holiday)));
      return true;
    });
  }

  delete(id: number): Promise<void> {
    return this.changes.run(async () => {
      // An unknown id is no error; nothing is written and the revision stays.
      if (!this.findById(id)) return;
      await this.database.delete(id);
      this.show(this.list.filter(holiday => holiday.id !== id));
    });
  }

  /** Shows other holidays without storing them. Only for examples. */
  replaceAll(holidays: readonly HolidayItem[]): void {
    this.show(holidays);
  }

  private show(holidays: readonly HolidayItem[]): void {
    this.list = [...holidays].sort(compareHolidays);
    // A calendar keeps the years it has worked out, so a changed list needs a new one.
    this.days = new HolidayCalendar(this.list);
    // Comes last, so that whoever listens finds the new list and calendar. DayLabels also drops
    // its kept days when this number grows.
    this.revision.increment();
  }
}
