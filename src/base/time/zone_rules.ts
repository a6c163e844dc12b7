import { type Duration, microsPerMillisecond } from './duration.ts';

export interface ZoneEntry {
  /** Offset from UTC, positive east of Greenwich. */
  readonly offset: Duration;
  readonly daylight: boolean;
  readonly abbreviation: string;
}

/**
 * The instant of the first entry of each zone, before every real change, so that each instant has an entry in force.
 */
export const earliestInstant = -8_640_000_000_000_000;

/**
 * The offsets of one zone and when they change. The entry in force at an instant is that of the last transition at or
 * before it. All instants and clock readings here are milliseconds; a clock reading is written as if it were UTC.
 */
export class ZoneRules {
  private readonly offsets: readonly number[];
  private lastIndex = 0;

  constructor(
    readonly name: string,
    readonly transitions: readonly number[],
    readonly zoneIndexes: readonly number[],
    readonly entries: readonly ZoneEntry[],
  ) {
    this.offsets = zoneIndexes.map(index => (entries[index]?.offset ?? 0) / microsPerMillisecond);
  }

  static fixed(name: string, offset: Duration): ZoneRules {
    return new ZoneRules(name, [earliestInstant], [0], [{ offset, daylight: false, abbreviation: name }]);
  }

  entryAt(instant: number): ZoneEntry {
    const entry = this.entries[this.zoneIndexes[this.indexAt(instant)] ?? 0];
    return entry ?? { offset: 0, daylight: false, abbreviation: this.name };
  }

  offsetAt(instant: number): number {
    return this.offsets[this.indexAt(instant)] ?? 0;
  }

  /**
   * The instant at which the zone's clocks show this reading: the first of two when clocks go back, and the
   * reading moved on by the size of the gap when they skip it.
   */
  instantOfReading(reading: number): number {
    // Offsets stay below a day, so only the entries in force around the reading can apply.
    const first = this.indexAt(reading - 86_400_000);
    const last = this.indexAt(reading + 86_400_000);
    let afterGap: number | null = null;
    for (let index = first; index <= last; index++) {
      const instant = reading - (this.offsets[index] ?? 0);
      if (instant < (this.transitions[index] ?? earliestInstant)) {
        // The change that begins this entry skips the reading, which is then read with the offset before the change.
        afterGap ??= reading - (this.offsets[index - 1] ?? 0);
      } else if (instant < (this.transitions[index + 1] ?? Number.POSITIVE_INFINITY)) {
        return instant;
      }
    }
    return afterGap ?? reading;
  }

  private indexAt(instant: number): number {
    const { transitions } = this;
    const held = this.lastIndex;
    const next = transitions[held + 1];
    if ((transitions[held] ?? 0) <= instant && (next === undefined || instant < next)) return held;
    let low = 0;
    let high = transitions.length - 1;
    while (low < high) {
      const middle = (low + high + 1) >> 1;
      if ((transitions[middle] ?? 0) <= instant) low = middle;
      else high = middle - 1;
    }
    this.lastIndex = low;
    return low;
  }
}

export const utcRules = ZoneRules.fixed('UTC', 0);
