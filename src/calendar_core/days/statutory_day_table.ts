import { ServiceKey } from '../../app_state/services.ts';
import { RevisionCounter } from '../../base/change/change_notifier.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { builtInWorkStateSnapshot } from './built_in_work_state.ts';
import { compareWorkStateVersions, type StatutoryDayMark, WorkStateSnapshot } from './work_state_snapshot.ts';

export const statutoryDayTableKey = new ServiceKey<StatutoryDayTable>('statutoryDayTable');

/** The statutory days off and make-up workdays that the whole app goes by. It only ever takes newer ones. */
export class StatutoryDayTable {
  readonly revision = new RevisionCounter();
  private current = builtInWorkStateSnapshot;
  private marksByDay = indexByDay(this.current);

  get snapshot(): WorkStateSnapshot {
    return this.current;
  }

  statutoryDayMark(date: DateTime): StatutoryDayMark | '' {
    return this.marksByDay.get(date.epochDay) ?? '';
  }

  /**
   * Whether people work on a day: from Monday to Friday, unless the table says otherwise. Every other day is a legal
   * day off.
   */
  isLegalWorkday(date: DateTime): boolean {
    const mark = this.statutoryDayMark(date);
    return mark === '' ? date.weekday < 6 : mark === '班';
  }

  /** Takes a snapshot or its JSON. False when it cannot be read or is not newer. */
  apply(value: unknown): boolean {
    const newer = value instanceof WorkStateSnapshot ? value : WorkStateSnapshot.parse(value);
    if (!newer || compareWorkStateVersions(newer.version, this.current.version) <= 0) return false;
    return this.complete(newer);
  }

  /** Takes also a snapshot of the version that is here, which may have other days. */
  complete(snapshot: WorkStateSnapshot): boolean {
    if (compareWorkStateVersions(snapshot.version, this.current.version) < 0) return false;
    this.current = this.current.merge(snapshot);
    this.marksByDay = indexByDay(this.current);
    this.revision.increment();
    return true;
  }
}

function indexByDay({ days }: WorkStateSnapshot): ReadonlyMap<number, StatutoryDayMark> {
  return new Map([...days].map(([day, mark]) => [DateTime.parse(day)?.epochDay ?? 0, mark]));
}
