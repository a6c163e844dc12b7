/*
 * Converts settings between their values in memory and what the preferences can hold. A reader
 * checks what it is given, since a stored value may have any type; on null or an error AppSettings
 * falls back to the setting's initial value. Numbers outside their range are not refused but moved
 * to the nearest bound.
 */
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { DateTime } from '../../base/time/date_time.ts';
import type { PreferenceValue } from '../../platform/preferences.ts';
import type { Enumeration } from '../enumeration.ts';

/** How a setting is written into the preferences, and read from them. */
export interface SettingForm<T> {
  /** Null or an error for a value that cannot be read. */
  read(stored: unknown): T | null;
  /** Null removes the key. */
  write(value: T): PreferenceValue | null;
}

export const flag: SettingForm<boolean> = {
  read: stored => (typeof stored === 'boolean' ? stored : null),
  write: value => value,
};

export const text: SettingForm<string> = {
  read: stored => (typeof stored === 'string' ? stored : null),
  write: value => value,
};

export const filledText: SettingForm<string> = {
  // An empty text becomes null as well, so the initial value replaces it.
  read: stored => text.read(stored) || null,
  write: value => value,
};

export function oneOf<T extends string>(values: readonly T[]): SettingForm<T> {
  return {
    read: stored => values.find(value => value === stored) ?? null,
    write: value => value,
  };
}

export function indexIn<T extends string>(set: Enumeration<T>): SettingForm<T> {
  return {
    read: stored => set.read(readWhole(stored)),
    write: value => set.indexOf(value),
  };
}

export function whole(
  least = Number.NEGATIVE_INFINITY,
  most = Number.POSITIVE_INFINITY,
): SettingForm<number> {
  // Serves both directions, so a value out of range is never stored: with whole(1, 60), 75 is
  // written as 60. A number that isn't finite gives null, which removes the key.
  const fit = (value: unknown) => clamp(readWhole(value), least, most);
  return { read: fit, write: fit };
}

export function decimal(
  least = Number.NEGATIVE_INFINITY,
  most = Number.POSITIVE_INFINITY,
): SettingForm<number> {
  const fit = (value: unknown) => clamp(readNumber(value), least, most);
  return { read: fit, write: fit };
}

/** A calendar day, stored as its midnight. */
export const day: SettingForm<DateTime> = {
  read: stored =>
    (typeof stored === 'string' ? DateTime.parse(stored.trim()) : null)?.toDeviceTime().date ?? null,
  write: value => value.date.toIso(),
};

export const jsonTexts: SettingForm<readonly string[]> = {
  read(stored) {
    // Throws on a broken text; AppSettings catches that and treats it like null.
    const list: unknown = JSON.parse(String(stored));
    // Only the entries that aren't texts are lost: '["a", 1]' gives ['a'].
    return Array.isArray(list) ? list.filter(entry => typeof entry === 'string') : null;
  },
  write: value => JSON.stringify(value),
};

/** An object that is stored as a JSON text. */
export function jsonObject<T>(read: (json: JsonObject) => T | null): SettingForm<T> {
  return {
    read(stored) {
      const json: unknown = JSON.parse(String(stored));
      return isJsonObject(json) ? read(json) : null;
    },
    write: value => JSON.stringify(value),
  };
}

export function readWhole(value: unknown): number | null {
  // Cuts towards zero rather than rounding: 2.9 gives 2 and -2.9 gives -2.
  const number = readNumber(value);
  return number === null ? null : Math.trunc(number);
}

/** Earlier versions stored some numbers as texts. */
function readNumber(value: unknown): number | null {
  // A blank text is left as it is and refused below, because Number('') would make it 0. '12'
  // gives 12, while 'abc' gives NaN and then null.
  const number = typeof value === 'string' && value.trim() !== '' ? Number(value) : value;
  return typeof number === 'number' && Number.isFinite(number) ? number : null;
}

/**
 * Null must pass through: Math.max would count it as 0 and turn an unreadable value into a valid
 * number.
 */
function clamp(value: number | null, least: number, most: number): number | null {
  return value === null ? null : Math.min(Math.max(value, least), most);
}
