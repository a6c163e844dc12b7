import { decodeJsonObject } from '../../base/text/json_object.ts';
import { DateTime } from '../../base/time/date_time.ts';
import type { PreferenceChanges, Preferences } from '../../platform/preferences.ts';
import { readPreference } from '../../platform/read_preference.ts';
import { type PickedDate, toPickedDate, toSolarDate } from './picked_date.ts';

const solarBirthdayKey = 'user_birthday_iso';
const birthdayKey = 'user_birthday_info';

/** When the user was born, as they entered it. */
export function readUserBirthday(preferences: Preferences): PickedDate | null {
  const entered = readPreference(preferences, birthdayKey, readPickedDate);
  const solar = DateTime.parse(preferences.getString(solarBirthdayKey) ?? '');
  // A solar date that differs from the one entered was written later, without it.
  if (entered && (!solar || toSolarDate(entered)?.isSameDay(solar))) return entered;
  return solar && toPickedDate(solar);
}

/** The preferences that store a birthday, or forget it when it is null. */
export function storedBirthday(birthday: PickedDate | null): PreferenceChanges {
  if (!birthday) return { [solarBirthdayKey]: null, [birthdayKey]: null };
  const { year, month, day, isLunar, isLeapMonth } = birthday;
  return {
    [solarBirthdayKey]: toSolarDate(birthday)?.toIso() ?? null,
    [birthdayKey]: JSON.stringify({ year, month, day, isLunar, isLeapMonth }),
  };
}

function readPickedDate(text: string): PickedDate | null {
  const { year, month, day, isLunar, isLeapMonth } = decodeJsonObject(text) ?? {};
  if (!isInteger(year) || !isInteger(month) || !isInteger(day)) return null;
  return { year, month, day, isLunar: isLunar === true, isLeapMonth: isLeapMonth === true };
}

function isInteger(value: unknown): value is number {
  return Number.isInteger(value);
}
