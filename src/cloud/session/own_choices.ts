import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import type { Changes } from '../../base/record/record_fields.ts';
import { decodeJsonObject } from '../../base/text/json_object.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { type PickedDate, toPickedDate, toSolarDate } from '../../calendar_core/lunar/picked_date.ts';
import { readUserBirthday, storedBirthday } from '../../calendar_core/lunar/user_birthday.ts';
import type { Preferences } from '../../platform/preferences.ts';
import type { UserNotifySettings, UserNotifySettingsFields } from './user_notify_settings.ts';

type Choices = Pick<UserNotifySettingsFields, 'appNotify' | 'birthday' | 'birthdayIsLunar'>;

const knownKey = 'auth_known_choices';

/**
 * What the user settles on this device at once, with or without the service: whether it notifies, and the birthday. By
 * what the service has of it we see what it has not heard of, wherever and whenever that was chosen.
 */
export class OwnChoices {
  constructor(
    private readonly preferences: Preferences,
    private readonly settings: Pick<AppSettings, 'enableAppNotifications'>,
  ) {}

  /** What stood here before somebody signed in for the first time is not sent by itself: it may be another one's. */
  async belongTo(userId: number): Promise<void> {
    if (this.readKnown().userId !== userId) await this.write({ ...this.current(), userId });
  }

  /** Who comes back takes over what the service has: this device may have been another one's meanwhile. */
  forget(): Promise<void> {
    return this.preferences.write({ [knownKey]: null });
  }

  unsent(): Changes<Choices> {
    const known = this.readKnown();
    const { appNotify, birthday, birthdayIsLunar } = this.current();
    const isSameBirthday = birthday === known.birthday && birthdayIsLunar === known.birthdayIsLunar;
    return {
      ...(appNotify !== known.appNotify && { appNotify }),
      ...(!isSameBirthday && { birthday, birthdayIsLunar }),
    };
  }

  /** The service has them now, or will never take them. */
  async settle({ appNotify, birthday, birthdayIsLunar }: Changes<UserNotifySettingsFields>): Promise<void> {
    await this.write({
      ...this.readKnown(),
      ...(appNotify !== undefined && { appNotify }),
      ...(birthday !== undefined && { birthday, birthdayIsLunar: birthdayIsLunar ?? false }),
    });
  }

  /** A birthday that was changed on another device. True when it is another one than here. */
  async takeBirthday({ birthday, birthdayIsLunar }: UserNotifySettings): Promise<boolean> {
    const date = DateTime.parse(birthday);
    const isChosenHere = this.unsent().birthday !== undefined;
    if (!date || isChosenHere) return false;
    const picked = toPickedDate(date, birthdayIsLunar);
    const current = this.current();
    if (date.formatDateKey() === current.birthday && picked.isLunar === current.birthdayIsLunar) return false;
    await this.preferences.write({
      ...storedBirthday(picked),
      [knownKey]: JSON.stringify({ ...this.readKnown(), ...birthdayChoice(picked) }),
    });
    return true;
  }

  private current(): Choices {
    return {
      appNotify: this.settings.enableAppNotifications,
      ...birthdayChoice(readUserBirthday(this.preferences)),
    };
  }

  private readKnown(): Readonly<Record<string, unknown>> {
    return decodeJsonObject(this.preferences.getString(knownKey)) ?? {};
  }

  private write(known: Readonly<Record<string, unknown>>): Promise<void> {
    return this.preferences.write({ [knownKey]: JSON.stringify(known) });
  }
}

function birthdayChoice(birthday: PickedDate | null): Omit<Choices, 'appNotify'> {
  const solar = birthday && toSolarDate(birthday);
  return { birthday: solar?.formatDateKey() ?? '', birthdayIsLunar: birthday?.isLunar ?? false };
}
