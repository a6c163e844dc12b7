import { ServiceKey } from '../../app_state/services.ts';
import { RevisionCounter } from '../../base/change/change_notifier.ts';
import { decodeJsonObject } from '../../base/text/json_object.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { type PickedDate, toPickedDate, toSolarDate } from '../../calendar_core/lunar/picked_date.ts';
import type { PreferenceChanges, Preferences } from '../../platform/preferences.ts';
import { readPreference } from '../../platform/read_preference.ts';

export const leastTargetAge = 50;
export const mostTargetAge = 120;
const defaultTargetAge = 79;

const targetAgeKey = 'life_expectancy_years';
const solarBirthdayKey = 'user_birthday_iso';
const birthdayKey = 'user_birthday_info';

export interface LifeSettings {
  /** As the user entered it, solar or lunar. */
  readonly birthday: PickedDate | null;
  readonly targetAge: number;
}

export const lifeSettingsKey = new ServiceKey<LifeSettingsStore>('LifeSettingsStore');

/** When the user was born, and how old they mean to become. */
export class LifeSettingsStore {
  readonly lifeSettingsChanged = new RevisionCounter();

  constructor(private readonly preferences: Preferences) {}

  loadLifeSettings(): LifeSettings {
    const targetAge = this.preferences.getNumber(targetAgeKey) ?? defaultTargetAge;
    return {
      birthday: this.loadUserBirthday(),
      targetAge: Math.min(Math.max(Math.round(targetAge), leastTargetAge), mostTargetAge),
    };
  }

  loadUserBirthday(): PickedDate | null {
    const entered = readPreference(this.preferences, birthdayKey, readPickedDate);
    const solar = DateTime.parse(this.preferences.getString(solarBirthdayKey) ?? '');
    // Whoever writes only the solar date means another birthday than the one entered here before.
    if (entered && (!solar || toSolarDate(entered)?.isSameDay(solar))) return entered;
    return solar && toPickedDate(solar);
  }

  /** Without a birthday the stored one stays. Fails when it is not stored; then nothing has changed. */
  async saveLifeSettings(targetAge: number, birthday: PickedDate | null): Promise<void> {
    await this.write({ [targetAgeKey]: targetAge, ...(birthday && birthdayRow(birthday)) });
  }

  /** Null forgets it. */
  async saveUserBirthday(birthday: PickedDate | null): Promise<void> {
    await this.write(birthdayRow(birthday));
  }

  private async write(changes: PreferenceChanges): Promise<void> {
    await this.preferences.write(changes);
    this.lifeSettingsChanged.increment();
  }
}

function birthdayRow(birthday: PickedDate | null): PreferenceChanges {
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
