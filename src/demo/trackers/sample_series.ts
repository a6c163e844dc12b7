/*
 * Turns short descriptions of a series into dated tracker records. Each kind of series walks
 * through its steps from the oldest to the newest, works out a value and hands it to addStep,
 * which finds the day and appends the record through add. All random choices draw on one seed that
 * moves on with every draw, so the same calls in the same order give the same values again.
 * Callers read the result from records, whose order they may rely on.
 */
import type { DateTime } from '../../base/time/date_time.ts';
import { recordTimeOf, TrackerRecord } from '../../trackers/data/tracker_record.ts';
import type { DemoSeedClock } from '../demo_seed_clock.ts';

interface Series {
  readonly name: string;
  readonly type: string;
  readonly unit?: string;
  readonly desc: string;
  /** How many days the series goes back from today. */
  readonly days: number;
  /** How many days lie between two records. */
  readonly step: number;
  /**
   * The hour of the first record. Most kinds of series shift it a little from step to step.
   */
  readonly hour: number;
}

interface TrendSeries extends Series {
  /**
   * Together with high, this sets the middle and the swing. Values may pass either bound by up to
   * 12 percent.
   */
  readonly low: number;
  readonly high: number;
  /** How far the middle of the values moves with each step. */
  readonly trend?: number;
  readonly decimals?: number;
}

interface GrowthSeries extends Series {
  readonly start: number;
  readonly least: number;
  readonly most: number;
  /** How likely it is that nothing has grown. */
  readonly restChance: number;
}

/**
 * The minute may be 60 or more here, as addStep wraps it.
 */
type Place = readonly [step: number, hour: number, minute: number];

/** Makes long histories that look like life, and always the same ones. */
export class SampleSeries {
  readonly records: TrackerRecord[] = [];
  /**
   * A fixed start, so that each new instance repeats the same sequence.
   */
  private seed = 20260318;

  constructor(private readonly clock: DemoSeedClock) {}

  add(sample: Pick<Series, 'name' | 'type' | 'unit' | 'desc'>, value: string, time: DateTime): void {
    const { name, type, unit, desc } = sample;
    this.records.push(new TrackerRecord({ name, type, unit, desc, value, ...recordTimeOf(time) }));
  }

  /** Adds values that wander around their middle. */
  trend({ low, high, trend = 0, decimals = 0, ...series }: TrendSeries): void {
    const middle = (low + high) / 2;
    // For 4.5 to 10.5 the middle is 7.5 and the swing 3 * 0.18 = 0.54.
    const swing = ((high - low) / 2) * 0.18;
    let value = middle + this.between(-swing, swing);
    for (const step of stepsOf(series)) {
      // Each step goes 32 percent of the way back to the moving middle, then strays by up to one
      // swing. With a middle of 7.5 and no trend, 9 becomes 8.52, give or take 0.54.
      value += (middle + trend * step - value) * 0.32 + this.between(-swing, swing);
      value = Math.min(Math.max(value, low * 0.88), high * 1.12);
      this.addStep(series, sampleValue(value, decimals), [step, series.hour + (step % 3), 11 * step]);
    }
  }

  growth({ start, least, most, restChance, ...series }: GrowthSeries): void {
    let value = start;
    for (const step of stepsOf(series)) {
      // The first step draws no random number and records the start as it is.
      if (step > 0 && this.random() >= restChance) value += this.between(least, most);
      this.addStep(series, sampleValue(value, 1), [step, series.hour + (step % 2), 9 * step]);
    }
  }

  checkIns({ chance, ...series }: Series & { readonly chance: number }): void {
    for (const step of stepsOf(series)) {
      // A number is drawn also for a day that gets no record.
      if (this.random() <= chance) this.addStep(series, '', [step, series.hour + (step % 2), 13 * step]);
    }
  }

  scheduled(series: Series, amountOf: (step: number) => number): void {
    for (const step of stepsOf(series)) {
      this.addStep(series, `${amountOf(step)}`, [step, series.hour + (step % 2), 7 * step]);
    }
  }

  bloodPressure(series: Series): void {
    for (const step of stepsOf(series)) {
      const [systolic, diastolic] = [118 + this.between(-7, 7), 76 + this.between(-5, 5)];
      const value = `${sampleValue(systolic)}/${sampleValue(diastolic)}`;
      this.addStep(series, value, [step, series.hour, step]);
    }
  }

  private addStep(series: Series, value: string, [step, hour, minute]: Place): void {
    // Step 0 lies exactly series.days back. With 365 days and a step of 2 the last step is 182,
    // which gives day -1: the count ends before today.
    const day = series.step * step - series.days;
    // A record at 24:10 belongs to the next day.
    this.add(series, value, this.clock.daysFromToday(day, hour, minute % 60));
  }

  private between(low: number, high: number): number {
    return low + this.random() * (high - low);
  }

  /** A number from 0 to 1, without 1. */
  private random(): number {
    // The bit operation keeps the seed within 32 bits. The added number is odd, so the seed takes
    // on every 32-bit value before one returns.
    this.seed = (this.seed + 0x6d2b79f5) | 0;
    // Math.imul keeps the low 32 bits of the product, which a plain multiplication would round
    // off.
    let mixed = Math.imul(this.seed ^ (this.seed >>> 15), 1 | this.seed);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    // The shift by 0 makes the number unsigned, so the quotient is at least 0 and below 1.
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  }
}

export function sampleValue(value: number, decimals = 0): string {
  // Halves are rounded away from zero on both sides: -2.5 becomes -3, where Math.round alone would
  // give -2. Balances can be negative.
  return decimals > 0 ? value.toFixed(decimals) : `${Math.sign(value) * Math.round(Math.abs(value))}`;
}

function stepsOf({ days, step }: Series): readonly number[] {
  // Rounded up, so that a remainder still gets its step. No days give no steps.
  return Array.from({ length: Math.ceil(days / step) }, (_, at) => at);
}
