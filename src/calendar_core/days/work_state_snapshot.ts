import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { isValidCalendarDate } from './calendar_dates.ts';

/** The mark 休 is a day off, 班 a workday that makes up for one. */
export type StatutoryDayMark = '休' | '班';

const mostDays = 10_000;

/** The statutory days of some years, as they are published, stored and sent to other windows. */
export class WorkStateSnapshot {
  constructor(
    /** Decimal digits, more of them than a number can hold. */
    readonly version: string,
    /** The marks by their day, written as "yyyyMMdd". */
    readonly days: ReadonlyMap<string, StatutoryDayMark>,
  ) {}

  /** Reads all of a snapshot or nothing: half a holiday would be worse than the table that is there. */
  static parse(value: unknown): WorkStateSnapshot | null {
    if (!isJsonObject(value)) return null;
    const { version, data } = value;
    if (typeof version !== 'string' || !isValidWorkStateVersion(version)) return null;
    if (!Array.isArray(data) || data.length === 0 || data.length > mostDays) return null;

    const days = new Map<string, StatutoryDayMark>();
    for (const entry of data) {
      const { date, state } = isJsonObject(entry) ? entry : {};
      if (typeof date !== 'string' || !isDayKey(date) || days.has(date)) return null;
      if (state !== '休' && state !== '班') return null;
      days.set(date, state);
    }
    return new WorkStateSnapshot(version, days);
  }

  /** Joins two snapshots. Of the years that the newer one names, all days come from there. */
  merge(newer: WorkStateSnapshot): WorkStateSnapshot {
    const newYears = new Set([...newer.days.keys()].map(yearOf));
    const kept = [...this.days].filter(([day]) => !newYears.has(yearOf(day)));
    return new WorkStateSnapshot(newer.version, new Map([...kept, ...newer.days]));
  }

  toJson(): JsonObject {
    const days = [...this.days].sort(([a], [b]) => Number(a) - Number(b));
    return { version: this.version, data: days.map(([date, state]) => ({ date, state })) };
  }
}

export function isValidWorkStateVersion(text: string): boolean {
  return /^\d{1,41}$/.test(text) && BigInt(text) > 0n;
}

/** Compares two versions as numbers: the result is negative, zero or positive. */
export function compareWorkStateVersions(a: string, b: string): number {
  return Number(BigInt(a) - BigInt(b));
}

function isDayKey(text: string): boolean {
  const [, year, month, day] = /^(\d{4})(\d\d)(\d\d)$/.exec(text) ?? [];
  return isValidCalendarDate(Number(year), Number(month), Number(day));
}

function yearOf(day: string): string {
  return day.slice(0, 4);
}
