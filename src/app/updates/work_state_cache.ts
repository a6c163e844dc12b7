import { SerialQueue } from '../../base/async/serial_queue.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import type { StatutoryDayTable } from '../../calendar_core/days/statutory_day_table.ts';
import { compareWorkStateVersions, WorkStateSnapshot } from '../../calendar_core/days/work_state_snapshot.ts';
import type { Preferences } from '../../platform/preferences.ts';

const storedKey = 'work_state_snapshot_v1';

/** Keeps the newest days off that have come from elsewhere. They count once they are stored, also at the next start. */
export class WorkStateCache {
  private readonly offers = new SerialQueue();

  constructor(
    private readonly preferences: Pick<Preferences, 'getString' | 'write'>,
    private readonly table: StatutoryDayTable,
  ) {}

  get current(): WorkStateSnapshot {
    return this.table.snapshot;
  }

  ensureLoaded(): void {
    const text = this.preferences.getString(storedKey);
    if (text === null) return;
    try {
      const stored = WorkStateSnapshot.parse(JSON.parse(text));
      if (stored) this.table.complete(stored);
    } catch {
      // What cannot be read is replaced by the next days off that come.
      console.info('WorkState: cached dates unavailable; using bundled dates');
    }
  }

  /**
   * Takes days off that are newer. False when they cannot be read, are not newer or could not be stored: then all stays
   * as it is.
   */
  offerRemoteSnapshot(value: unknown): Promise<boolean> {
    return this.offers.run(async () => {
      const offered = WorkStateSnapshot.parse(value);
      const isNewer = offered && compareWorkStateVersions(offered.version, this.current.version) > 0;
      return isNewer ? this.take(offered) : false;
    });
  }

  /**
   * Takes days off that come without a version. They are newer when they are other days, and the next version replaces
   * them.
   */
  offerDays(days: readonly JsonObject[]): Promise<boolean> {
    return this.offers.run(async () => {
      const offered = WorkStateSnapshot.parse({ version: this.current.version, data: days });
      return offered && this.hasOthers(offered) ? this.take(offered) : false;
    });
  }

  private hasOthers(offered: WorkStateSnapshot): boolean {
    const { days } = this.current.merge(offered);
    const known = this.current.days;
    return days.size !== known.size || [...days].some(([day, mark]) => known.get(day) !== mark);
  }

  private async take(offered: WorkStateSnapshot): Promise<boolean> {
    // The joined days are read once more, since the next start could not read too many of them.
    const merged = WorkStateSnapshot.parse(this.current.merge(offered).toJson());
    if (!merged) return false;
    try {
      await this.preferences.write({ [storedKey]: JSON.stringify(merged.toJson()) });
    } catch (error) {
      console.error('WorkState: failed to save dates; keeping current table', error);
      return false;
    }
    return this.table.complete(merged);
  }
}
