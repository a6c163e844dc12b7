import type { FieldsOf } from '../../base/record/record_fields.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { textForm } from '../../base/text/stored_values.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { clockText } from '../../calendar_core/days/date_texts.ts';
import { findZone } from '../../calendar_core/time/zone_database.ts';

/** The weather of one place. All values are texts, shown as they come; what is not known is empty. */
export class CityWeather {
  constructor(
    readonly city: string,
    readonly country: string,
    readonly updateTime: string,
    readonly days: readonly DayForecast[],
    /** The zone by whose clocks its days and hours are told, such as "Asia/Shanghai". Empty: that of the device. */
    readonly timeZone = '',
  ) {}

  /** What the clocks of the place show when that of the device shows `now`. */
  timeThere(now: DateTime): DateTime {
    const zone = findZone(this.timeZone);
    return zone ? now.toZone(zone).asWall() : now;
  }

  dayForecast(date: DateTime): DayForecast | null {
    return this.days.find(day => day.isOnDate(date)) ?? null;
  }

  toJson(): JsonObject {
    return {
      city: this.city,
      country: this.country,
      update_time: this.updateTime,
      timezone: this.timeZone,
      data: this.days.map(day => day.toJson()),
    };
  }

  /** Reads the weather. Fails when it is no object. */
  static fromJson(json: unknown): CityWeather {
    if (!isJsonObject(json)) throw new TypeError('The weather of a place was expected');
    const city = readJsonText(json.city);
    return new CityWeather(
      city,
      readJsonText(json.country),
      readJsonText(json.update_time),
      readJsonMapList(json.data).map(day => DayForecast.fromJson(day, city)),
      readJsonText(json.timezone),
    );
  }
}

/** A condition in words, and what its picture goes by. */
export interface Condition {
  readonly wea: string;
  readonly weaImg: string;
  readonly isNight?: boolean;
}

/** Whether the sun has set; about when, where the forecast does not say. */
export function isNightAt(
  day: Pick<DayForecast, 'sunrise' | 'sunset'> | null | undefined,
  now: DateTime,
): boolean {
  const time = clockText(now);
  return time < (day?.sunrise || '06:00') || time >= (day?.sunset || '18:00');
}

type DayFields = FieldsOf<DayForecast>;
type DayTexts = Omit<DayFields, 'hours' | 'index' | 'win'>;

export class DayForecast {
  readonly city: string = '';
  /** "2025-06-18" */
  readonly date: string = '';
  readonly week: string = '';
  readonly wea: string = '';
  /** The name of the condition's picture, such as "qing". */
  readonly weaImg: string = '';
  readonly weaDay: string = '';
  readonly weaDayImg: string = '';
  readonly weaNight: string = '';
  readonly weaNightImg: string = '';
  /** The present temperature; `tem1` is the highest of the day, `tem2` the lowest. */
  readonly tem: string = '';
  readonly tem1: string = '';
  readonly tem2: string = '';
  readonly air: string = '';
  readonly airLevel: string = '';
  readonly hours: readonly HourlyForecast[] = [];
  readonly index: readonly LifeIndexEntry[] = [];
  readonly humidity: string = '';
  readonly visibility: string = '';
  readonly pressure: string = '';
  readonly sunrise: string = '';
  readonly sunset: string = '';
  readonly uvIndex: string = '';
  readonly uvDescription: string = '';
  readonly airTips: string = '';
  readonly win: readonly string[] = [];
  readonly winSpeed: string = '';
  readonly winMeter: string = '';

  constructor(fields: Partial<DayFields>) {
    Object.assign(this, fields);
  }

  isOnDate(date: DateTime): boolean {
    return this.date === date.formatDateKey();
  }

  /** The entry of this hour. Only today has one: on other days nobody means the hour that it is now. */
  hourlyAt(now: DateTime): HourlyForecast | null {
    if (!this.isOnDate(now)) return null;
    return this.hours.find(({ hours }) => parseHourLabel(hours) === now.hour) ?? null;
  }

  /** The condition and its picture: today those of this hour, on other days those of the day. */
  valueAt(now: DateTime): Condition {
    const isToday = this.isOnDate(now);
    const hour = this.hourlyAt(now);
    const isDaytime = !isToday || (now.hour >= 6 && now.hour < 18);
    const part = isDaytime
      ? { wea: this.weaDay, weaImg: this.weaDayImg }
      : { wea: this.weaNight, weaImg: this.weaNightImg };
    const inOrder = isToday ? [hour, this, part] : [part, this];
    return {
      wea: inOrder.find(value => value?.wea)?.wea ?? '',
      weaImg: inOrder.find(value => value?.weaImg)?.weaImg ?? '',
      isNight: isToday && isNightAt(this, now),
    };
  }

  toJson(): JsonObject {
    return {
      ...textsToJson(this, dayKeys),
      hours: this.hours.map(hour => textsToJson(hour, hourKeys)),
      index: this.index.map(entry => textsToJson(entry, indexKeys)),
      win: this.win,
    };
  }

  static fromJson(json: JsonObject, city: string): DayForecast {
    return new DayForecast({
      ...textsFromJson(json, dayKeys),
      city,
      hours: readJsonMapList(json.hours).map(hour =>
        textsFromJson({ ...hour, hours: hour.hours ?? hour.hour }, hourKeys),
      ),
      index: readJsonMapList(json.index).map(entry => textsFromJson(entry, indexKeys)),
      win: readJsonTextList(json.win),
    });
  }
}

export interface HourlyForecast {
  /** The hour as its label says it, such as "08"; `parseHourLabel` reads it. */
  readonly hours: string;
  readonly wea: string;
  readonly weaImg: string;
  readonly tem: string;
  readonly win: string;
  readonly winSpeed: string;
}

export interface LifeIndexEntry {
  readonly title: string;
  readonly level: string;
  readonly desc: string;
}

/** The hour that a label names: 8 for "08", "8时" and "08:00". -1 for what is no hour. */
export function parseHourLabel(label: string): number {
  const digits = label.replaceAll('时', '').replaceAll(':00', '').trim();
  return /^\d+$/.test(digits) ? Number(digits) : -1;
}

type Keys<Texts> = { readonly [Field in keyof Texts]: string };

const dayKeys: Keys<DayTexts> = {
  city: 'city',
  date: 'date',
  week: 'week',
  wea: 'wea',
  weaImg: 'wea_img',
  weaDay: 'wea_day',
  weaDayImg: 'wea_day_img',
  weaNight: 'wea_night',
  weaNightImg: 'wea_night_img',
  tem: 'tem',
  tem1: 'tem1',
  tem2: 'tem2',
  air: 'air',
  airLevel: 'air_level',
  humidity: 'humidity',
  visibility: 'visibility',
  pressure: 'pressure',
  sunrise: 'sunrise',
  sunset: 'sunset',
  uvIndex: 'uvIndex',
  uvDescription: 'uvDescription',
  airTips: 'air_tips',
  winSpeed: 'win_speed',
  winMeter: 'win_meter',
};
const hourKeys: Keys<HourlyForecast> = {
  hours: 'hours',
  wea: 'wea',
  weaImg: 'wea_img',
  tem: 'tem',
  win: 'win',
  winSpeed: 'win_speed',
};
const indexKeys: Keys<LifeIndexEntry> = { title: 'title', level: 'level', desc: 'desc' };

function textsToJson<Texts extends object>(texts: Texts, keys: Keys<Texts>): JsonObject;
function textsToJson(texts: Record<string, string>, keys: Record<string, string>): JsonObject {
  return Object.fromEntries(Object.entries(keys).map(([field, key]) => [key, texts[field]]));
}

function textsFromJson<Field extends string>(
  json: JsonObject,
  keys: Readonly<Record<Field, string>>,
): Record<Field, string> {
  const entries = Object.entries<string>(keys).map(([field, key]) => [field, readJsonText(json[key])]);
  return Object.fromEntries(entries);
}

function readJsonText(value: unknown): string {
  return textForm(value) ?? '';
}

function readJsonMapList(value: unknown): readonly JsonObject[] {
  return Array.isArray(value) ? value.filter(isJsonObject) : [];
}

function readJsonTextList(value: unknown): readonly string[] {
  if (Array.isArray(value)) return value.map(readJsonText);
  return [readJsonText(value)].filter(text => text !== '');
}
