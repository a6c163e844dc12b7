import { ServiceKey } from '../../app_state/services.ts';
import { RevisionCounter } from '../../base/change/change_notifier.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { daysInMonth } from '../../calendar_core/days/calendar_dates.ts';
import type { PickedDate } from '../../calendar_core/lunar/picked_date.ts';
import { readUserBirthday, storedBirthday } from '../../calendar_core/lunar/user_birthday.ts';
import type { PreferenceChanges, Preferences } from '../../platform/preferences.ts';

export const leastTargetAge = 50;
export const mostTargetAge = 120;
const defaultTargetAge = 79;

const targetAgeKey = 'life_expectancy_years';

export interface LifeSettings {
  /** The birthday as the user entered it, solar or lunar. */
  readonly birthday: PickedDate | null;
  readonly targetAge: number;
}

export const lifeSettingsKey = new ServiceKey<LifeSettingsStore>('LifeSettingsStore');

/** Stores when the user was born, and how old they mean to become. */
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
    return readUserBirthday(this.preferences);
  }

  /**
   * Stores both. Without a birthday the stored one stays. Fails when that cannot be stored; then nothing has changed.
   */
  async saveLifeSettings(targetAge: number, birthday: PickedDate | null): Promise<void> {
    await this.write({ [targetAgeKey]: targetAge, ...(birthday && storedBirthday(birthday)) });
  }

  /** Stores the birthday. Null forgets it. */
  async saveUserBirthday(birthday: PickedDate | null): Promise<void> {
    await this.write(storedBirthday(birthday));
  }

  private async write(changes: PreferenceChanges): Promise<void> {
    await this.preferences.write(changes);
    this.lifeSettingsChanged.increment();
  }
}

/** The date at which a picker begins while there is no birthday: 25 years ago. */
export function usualBirthday({ year, month, day }: DateTime): PickedDate {
  const born = year - 25;
  return {
    year: born,
    month,
    day: Math.min(day, daysInMonth(born, month)),
    isLunar: false,
    isLeapMonth: false,
  };
}
