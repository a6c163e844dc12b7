import { DateTime } from '../../base/time/date_time.ts';
import type { TrackerRecord } from '../data/tracker_record.ts';
import { type NumbersOfRecords, summedUp } from '../figures/record_number.ts';

export type TrendUnit = 'day' | 'week' | 'month' | 'year';

/** A day, week, month or year of the trend, by its place since the first one. */
interface TrendBucket {
  readonly index: number;
  readonly value: number;
  /** The means of the further numbers, where records say several. */
  readonly others: readonly (number | null)[];
  /** Whether there are records. A bucket without any only lies between others. */
  readonly hasData: boolean;
}

/** Sums or means of the records of each day, week, month or year, from the first to the last that has any. */
export class Trend {
  /** The buckets with records, in order. Years without a record cost nothing. */
  private readonly filled: readonly TrendBucket[];
  /** Number of the first bucket, since 1970 or since year 0. */
  private readonly first: number;
  /** Number of all buckets, with those that lie between. */
  readonly length: number;

  constructor(
    records: readonly TrackerRecord[],
    /** The numbers of the records. Null: the records are counted. */
    numbers: NumbersOfRecords | null,
    private readonly unit: TrendUnit,
  ) {
    const places = new Map<number, number[]>();
    for (const [place, record] of records.entries()) {
      if (!record.hasDay || (numbers && numbers.values[0][place] == null)) continue;
      const number = bucketNumber(record, unit);
      const ofBucket = places.get(number);
      if (ofBucket) ofBucket.push(place);
      else places.set(number, [place]);
    }
    const numbersOfBuckets = [...places.keys()].sort((a, b) => a - b);
    this.first = numbersOfBuckets[0] ?? 0;
    this.length = (numbersOfBuckets.at(-1) ?? this.first - 1) - this.first + 1;
    this.filled = numbersOfBuckets.map(number => {
      const ofBucket = places.get(number) ?? [];
      const [value = ofBucket.length, ...others] = numbers ? summedUp(numbers, ofBucket) : [];
      return { index: number - this.first, value: value ?? 0, others, hasData: true };
    });
  }

  /** The first day of a bucket. */
  startOf(index: number): DateTime {
    const number = this.first + index;
    if (this.unit === 'day') return DateTime.ofEpochDay(number);
    if (this.unit === 'week') return DateTime.ofEpochDay(number * 7 - mondayOffset);
    if (this.unit === 'month') return DateTime.wall(Math.floor(number / 12), (number % 12) + 1, 1);
    return DateTime.wall(number, 1, 1);
  }

  /**
   * The buckets that a line runs through. Where several share one of the places, these are the lowest and the highest:
   * a drawing has no room for more.
   */
  points(places: number, withEmpty: boolean): readonly TrendBucket[] {
    return this.inPlaces(places, withEmpty).flatMap(({ low, high }) => {
      if (low === high) return [low];
      return low.index < high.index ? [low, high] : [high, low];
    });
  }

  /** A bucket for each place, namely the one that lies farthest from 0. */
  bars(places: number): readonly TrendBucket[] {
    return this.inPlaces(places, true).map(({ low, high }) => (-low.value > high.value ? low : high));
  }

  private inPlaces(places: number, withEmpty: boolean) {
    const count = Math.min(places, this.length);
    const extremes: { readonly low: TrendBucket; readonly high: TrendBucket }[] = [];
    let next = 0;
    let start = 0;
    for (let place = 1; place <= count; place++) {
      const end = Math.round((place * this.length) / count);
      const buckets: TrendBucket[] = [];
      let firstEmpty = start;
      for (let bucket = this.filled[next]; bucket && bucket.index < end; bucket = this.filled[++next]) {
        if (bucket.index === firstEmpty) firstEmpty++;
        buckets.push(bucket);
      }
      if (withEmpty && firstEmpty < end)
        buckets.push({ index: firstEmpty, value: 0, others: [], hasData: false });
      const [some] = buckets;
      if (some) {
        extremes.push({
          low: buckets.reduce((low, bucket) => (bucket.value < low.value ? bucket : low), some),
          high: buckets.reduce((high, bucket) => (bucket.value > high.value ? bucket : high), some),
        });
      }
      start = end;
    }
    return extremes;
  }
}

/** Days from a Monday to the beginning of 1970, which was a Thursday. */
const mondayOffset = 3;

function bucketNumber(record: TrackerRecord, unit: TrendUnit): number {
  if (unit === 'day') return record.epochDay;
  if (unit === 'week') return Math.floor((record.epochDay + mondayOffset) / 7);
  if (unit === 'month') return record.year * 12 + record.month - 1;
  return record.year;
}
