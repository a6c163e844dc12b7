import { deviceTimeZone } from './device_zone.ts';
import { type Duration, microsPerMillisecond } from './duration.ts';
import type { ZoneRules } from './zone_rules.ts';

/**
 * The three kinds of date-time. wall: what a clock shows, without a zone. utc: an instant. zoned: an instant as the
 * clocks of a zone show it.
 */
export type DateTimeKind = 'wall' | 'utc' | 'zoned';

export interface DateTimeFields {
  year?: number;
  month?: number;
  day?: number;
  hour?: number;
  minute?: number;
  second?: number;
  millisecond?: number;
  microsecond?: number;
}

const dayMs = 86_400_000;
const isoPattern =
  /^([+-]?\d{4,6})-?(\d\d)-?(\d\d)(?:[ T](\d\d)(?::?(\d\d)(?::?(\d\d)(?:[.,](\d+))?)?)?( ?[zZ]| ?([-+])(\d\d)(?::?(\d\d))?)?)?$/;

/** The form of nearly all dates in the stored files. */
const storedPattern = /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}$/;

/** Days since 1970-01-01. Months and days outside their range carry over. */
export function epochDayOf(year: number, month: number, day: number): number {
  const months = year * 12 + (month - 1);
  const m = months - Math.floor(months / 12) * 12;
  const y = Math.floor(months / 12) - (m < 2 ? 1 : 0);
  const era = Math.floor(y / 400);
  const yearOfEra = y - era * 400;
  const dayOfYear = Math.floor((153 * (m < 2 ? m + 10 : m - 2) + 2) / 5);
  const dayOfEra = yearOfEra * 365 + Math.floor(yearOfEra / 4) - Math.floor(yearOfEra / 100) + dayOfYear;
  return era * 146_097 + dayOfEra - 719_468 + (day - 1);
}

/**
 * The one date-time value of the system, exact to the microsecond and immutable.
 *
 * Fields always read what the clock of its kind shows. Comparing and subtracting values of different kinds
 * takes a wall reading as the device's own time.
 */
export class DateTime {
  private constructor(
    readonly kind: DateTimeKind,
    /** The fields as if they were UTC, in milliseconds since 1970. */
    readonly reading: number,
    readonly microsecond: number,
    readonly year: number,
    readonly month: number,
    readonly day: number,
    readonly zone: ZoneRules | null,
    private readonly offset: number,
  ) {}

  /** Fields outside their range carry over: month 13 is the next January, day 0 the last day before. */
  static wall(
    year: number,
    month = 1,
    day = 1,
    hour = 0,
    minute = 0,
    second = 0,
    millisecond = 0,
    microsecond = 0,
  ): DateTime {
    const time = ((hour * 60 + minute) * 60 + second) * 1000 + millisecond;
    const date = epochDayOf(year, month, day) * dayMs;
    const dateHolds = month > 0 && month < 13 && day > 0 && day < 29 && time >= 0 && time < dayMs;
    if (dateHolds && microsecond >= 0 && microsecond < 1000) {
      return new DateTime('wall', date + time, microsecond, year, month, day, null, 0);
    }
    return DateTime.build('wall', date + time, microsecond, null, 0);
  }

  static utc(
    year: number,
    month = 1,
    day = 1,
    hour = 0,
    minute = 0,
    second = 0,
    millisecond = 0,
    microsecond = 0,
  ): DateTime {
    const wall = DateTime.wall(year, month, day, hour, minute, second, millisecond, microsecond);
    return new DateTime('utc', wall.reading, wall.microsecond, wall.year, wall.month, wall.day, null, 0);
  }

  static fromInstant(instant: number, microsecond = 0): DateTime {
    return DateTime.build('utc', instant, microsecond, null, 0);
  }

  static inZone(instant: number, zone: ZoneRules, microsecond = 0): DateTime {
    const offset = zone.offsetAt(instant);
    return DateTime.build('zoned', instant + offset, microsecond, zone, offset);
  }

  /** Midnight of a day given by its number since 1970-01-01. */
  static ofEpochDay(epochDay: number): DateTime {
    return DateTime.build('wall', epochDay * dayMs, 0, null, 0);
  }

  /** A wall reading given as if it were UTC. */
  static ofReading(reading: number, microsecond = 0): DateTime {
    return DateTime.build('wall', reading, microsecond, null, 0);
  }

  /** Reads ISO 8601: with "Z" or an offset an instant, else a wall reading. Null when the text is neither. */
  static parse(text: string): DateTime | null {
    // The engine reads the usual form three times faster, and each start reads tens of thousands. It refuses fields
    // that carry over.
    const reading = storedPattern.test(text) ? Date.parse(`${text}Z`) : Number.NaN;
    if (!Number.isNaN(reading)) return DateTime.ofReading(reading);

    const match = isoPattern.exec(text);
    if (!match) return null;
    const [, year, month, day, hour, minute, second, fraction, zone, sign, offsetHours, offsetMinutes] =
      match;
    const micros = fraction === undefined ? 0 : Number(`${fraction}000000`.slice(0, 6));
    const value = DateTime.wall(
      Number(year),
      Number(month),
      Number(day),
      Number(hour ?? 0),
      Number(minute ?? 0),
      Number(second ?? 0),
      0,
      micros,
    );
    if (zone === undefined) return value;
    const offset =
      (Number(offsetHours ?? 0) * 60 + Number(offsetMinutes ?? 0)) * (sign === '-' ? -60_000 : 60_000);
    return DateTime.fromInstant(value.reading - offset, value.microsecond);
  }

  private static build(
    kind: DateTimeKind,
    reading: number,
    microsecond: number,
    zone: ZoneRules | null,
    offset: number,
  ): DateTime {
    const carry = Math.floor(microsecond / 1000);
    const total = reading + carry;
    // The leap day comes last in eras of 400 years that begin in March, which makes it easy to find the date of a day.
    const z = Math.floor(total / dayMs) + 719_468;
    const era = Math.floor(z / 146_097);
    const dayOfEra = z - era * 146_097;
    const yearOfEra = Math.floor(
      (dayOfEra -
        Math.floor(dayOfEra / 1460) +
        Math.floor(dayOfEra / 36_524) -
        Math.floor(dayOfEra / 146_096)) /
        365,
    );
    const dayOfYear = dayOfEra - (365 * yearOfEra + Math.floor(yearOfEra / 4) - Math.floor(yearOfEra / 100));
    const m = Math.floor((5 * dayOfYear + 2) / 153);
    const month = m < 10 ? m + 3 : m - 9;
    const year = yearOfEra + era * 400 + (month <= 2 ? 1 : 0);
    const day = dayOfYear - Math.floor((153 * m + 2) / 5) + 1;
    return new DateTime(kind, total, microsecond - carry * 1000, year, month, day, zone, offset);
  }

  get epochDay(): number {
    return Math.floor(this.reading / dayMs);
  }

  get hour(): number {
    return Math.floor(this.timeOfDay / 3_600_000);
  }

  get minute(): number {
    return Math.floor(this.timeOfDay / 60_000) % 60;
  }

  get second(): number {
    return Math.floor(this.timeOfDay / 1000) % 60;
  }

  get millisecond(): number {
    return this.timeOfDay % 1000;
  }

  /** 1 Monday to 7 Sunday. */
  get weekday(): number {
    const weekday = (this.epochDay + 3) % 7;
    return (weekday < 0 ? weekday + 7 : weekday) + 1;
  }

  /** Milliseconds since midnight, as the clock shows them. */
  get timeOfDay(): number {
    return this.reading - this.epochDay * dayMs;
  }

  get isMidnight(): boolean {
    return this.microsecond === 0 && this.timeOfDay === 0;
  }

  /** Milliseconds since 1970 in UTC; a wall reading counts as the device's own time. */
  get instant(): number {
    return this.kind === 'wall'
      ? deviceTimeZone().instantOfReading(this.reading)
      : this.reading - this.offset;
  }

  /** The same clock fields as a reading without a zone. */
  asWall(): DateTime {
    if (this.kind === 'wall') return this;
    return new DateTime('wall', this.reading, this.microsecond, this.year, this.month, this.day, null, 0);
  }

  /** What the device's clock shows at this moment. */
  toDeviceTime(): DateTime {
    return this.kind === 'wall' ? this : this.toZone(deviceTimeZone()).asWall();
  }

  toUtc(): DateTime {
    return this.kind === 'utc' ? this : DateTime.fromInstant(this.instant, this.microsecond);
  }

  toZone(zone: ZoneRules): DateTime {
    return DateTime.inZone(this.instant, zone, this.microsecond);
  }

  /** Midnight of the shown day, as a wall reading. */
  get date(): DateTime {
    return this.kind === 'wall' && this.isMidnight
      ? this
      : new DateTime('wall', this.epochDay * dayMs, 0, this.year, this.month, this.day, null, 0);
  }

  /** The same clock time so many calendar days later, however long those days are. */
  addDays(days: number): DateTime {
    return this.withReading(this.reading + days * dayMs);
  }

  /** Replaces clock fields; what leaves its range carries over. */
  with(fields: DateTimeFields): DateTime {
    const wall = DateTime.wall(
      fields.year ?? this.year,
      fields.month ?? this.month,
      fields.day ?? this.day,
      fields.hour ?? this.hour,
      fields.minute ?? this.minute,
      fields.second ?? this.second,
      fields.millisecond ?? this.millisecond,
      fields.microsecond ?? this.microsecond,
    );
    return this.withReading(wall.reading, wall.microsecond);
  }

  /** So much time later: an instant moves by elapsed time, a wall reading by what its clock shows. */
  add(duration: Duration): DateTime {
    const micros = this.microsecond + duration;
    const carry = Math.floor(micros / microsPerMillisecond);
    const rest = micros - carry * microsPerMillisecond;
    if (this.zone) return DateTime.inZone(this.instant + carry, this.zone, rest);
    return DateTime.build(this.kind, this.reading + carry, rest, null, 0);
  }

  /** Time elapsed since the other value; between two wall readings what the clock counts. */
  since(other: DateTime): Duration {
    return this.millisecondsSince(other) * microsPerMillisecond + this.microsecond - other.microsecond;
  }

  /** Calendar days between the two shown dates. */
  daysSince(other: DateTime): number {
    return this.epochDay - other.epochDay;
  }

  compareTo(other: DateTime): number {
    return this.millisecondsSince(other) || this.microsecond - other.microsecond;
  }

  isBefore(other: DateTime): boolean {
    return this.compareTo(other) < 0;
  }

  isAfter(other: DateTime): boolean {
    return this.compareTo(other) > 0;
  }

  isSameMoment(other: DateTime): boolean {
    return this.compareTo(other) === 0;
  }

  isSameDay(other: DateTime): boolean {
    return this.day === other.day && this.month === other.month && this.year === other.year;
  }

  /** Whether kind, fields and zone are the same. */
  equals(other: DateTime | null | undefined): boolean {
    return (
      other != null &&
      this.kind === other.kind &&
      this.reading === other.reading &&
      this.microsecond === other.microsecond &&
      this.offset === other.offset &&
      this.zone?.name === other.zone?.name
    );
  }

  /** The form of the stored files: milliseconds always, microseconds when there are any, "Z" for an instant. */
  toIso(): string {
    // Local mean times have offsets with seconds, which the text cannot tell.
    if (this.offset % 60_000 !== 0) return this.toUtc().toIso();
    const micros = this.microsecond === 0 ? '' : pad(this.microsecond, 3);
    const time = `${pad(this.hour, 2)}:${pad(this.minute, 2)}:${pad(this.second, 2)}.${pad(this.millisecond, 3)}${micros}`;
    return `${this.formatDateKey()}T${time}${this.zoneSuffix()}`;
  }

  /** "yyyy-MM-dd" of the shown day. */
  formatDateKey(): string {
    const year = Math.abs(this.year);
    const sign = this.year < 0 ? '-' : year > 9999 ? '+' : '';
    return `${sign}${pad(year, year > 9999 ? 6 : 4)}-${pad(this.month, 2)}-${pad(this.day, 2)}`;
  }

  toString(): string {
    return this.toIso();
  }

  toJSON(): string {
    return this.toIso();
  }

  private zoneSuffix(): string {
    if (this.kind === 'wall') return '';
    if (this.kind === 'utc') return 'Z';
    const minutes = Math.abs(this.offset) / 60_000;
    return `${this.offset < 0 ? '-' : '+'}${pad(Math.floor(minutes / 60), 2)}:${pad(minutes % 60, 2)}`;
  }

  private millisecondsSince(other: DateTime): number {
    return this.kind === 'wall' && other.kind === 'wall'
      ? this.reading - other.reading
      : this.instant - other.instant;
  }

  private withReading(reading: number, microsecond = this.microsecond): DateTime {
    if (this.zone) {
      // Inside an hour that the clocks show twice, the value stays on its own side of the change.
      const kept = reading - this.offset;
      const instant = this.zone.offsetAt(kept) === this.offset ? kept : this.zone.instantOfReading(reading);
      return DateTime.inZone(instant, this.zone, microsecond);
    }
    return DateTime.build(this.kind, reading, microsecond, null, 0);
  }
}

function pad(value: number, length: number): string {
  return String(value).padStart(length, '0');
}
