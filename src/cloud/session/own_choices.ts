import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import type { RevisionCounter } from '../../base/change/change_notifier.ts';
import type { Changes } from '../../base/record/record_fields.ts';
import { decodeJsonObject } from '../../base/text/json_object.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { type PickedDate, toPickedDate, toSolarDate } from '../../calendar_core/lunar/picked_date.ts';
import { readUserBirthday, storedBirthday } from '../../calendar_core/lunar/user_birthday.ts';
import type { PreferenceChanges, Preferences } from '../../platform/preferences.ts';
import type { UserNotifySettings, UserNotifySettingsFields } from './user_notify_settings.ts';

type Choices = Pick<UserNotifySettingsFields, 'appNotify' | 'birthday' | 'birthdayIsLunar'>;

const knownKey = 'auth_known_choices';

/**
 * What the user settles on this device at once, with or without the service: whether it notifies, and the birthday. It
 * also keeps what the service has of that, and so knows what that has not heard of, wherever and whenever it was
 * chosen.
 */
export class OwnChoices {
  constructor(
    private readonly preferences: Preferences,
    private readonly settings: Pick<AppSettings, 'enableAppNotifications'>,
    private readonly birthdayRevision: RevisionCounter,
  ) {}

  /**
   * Notes whose choices these are from now on. What stood here before somebody signed in for the first time is not sent
   * by itself: it may be another one's.
   */
  async belongTo(userId: number): Promise<void> {
    const known = this.readKnown();
    if (known.userId === userId) return;
    if (known.userId !== undefined) await this.forget();
    await this.write({ ...this.current(), userId });
  }

  /** Notes that the account goes on under another id, for which the service has none of the choices. */
  moveTo(userId: number): Promise<void> {
    return this.write({ userId });
  }

  /**
   * Forgets the choices of the account. Its birthday leaves with it: the next one here would show it as its own. One
   * that no account has stays.
   */
  forget(): Promise<void> {
    const leaves = this.readKnown().isInAccount === true || this.hasUnsentBirthday;
    return this.writeBirthday({ ...(leaves && storedBirthday(null)), [knownKey]: null });
  }

  /** What rests of the account when it leaves: a birthday that was set while the service could not be told. */
  rest(): string | null {
    return this.hasUnsentBirthday
      ? JSON.stringify({ known: this.readKnown(), birthday: readUserBirthday(this.preferences) })
      : null;
  }

  takeIn(resting: string): Promise<void> {
    const { known, birthday } = JSON.parse(resting);
    return this.writeBirthday({ ...storedBirthday(birthday), [knownKey]: JSON.stringify(known) });
  }

  private get hasUnsentBirthday(): boolean {
    return this.readKnown().userId !== undefined && this.unsent().birthday !== undefined;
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

  /** Notes choices that the service has now, or will never take. */
  async settle({ appNotify, birthday, birthdayIsLunar }: Changes<UserNotifySettingsFields>): Promise<void> {
    await this.write({
      ...this.readKnown(),
      ...(appNotify !== undefined && { appNotify }),
      ...(birthday !== undefined && {
        birthday,
        birthdayIsLunar: birthdayIsLunar ?? false,
        isInAccount: birthday !== '',
      }),
    });
  }

  /** Takes over a birthday that was changed or cleared on another device. */
  async takeBirthday({ birthday, birthdayIsLunar }: UserNotifySettings): Promise<void> {
    const date = DateTime.parse(birthday);
    const { isInAccount } = this.readKnown();
    const isChosenHere = this.unsent().birthday !== undefined;
    // The account may never have had one.
    if (isChosenHere || (!date && isInAccount !== true)) return;
    const picked = date && toPickedDate(date, birthdayIsLunar);
    const taken = birthdayChoice(picked);
    const known = { ...this.readKnown(), ...taken, isInAccount: picked !== null };
    const { birthday: present, birthdayIsLunar: isLunar } = this.current();
    if (taken.birthday !== present || taken.birthdayIsLunar !== isLunar) {
      await this.writeBirthday({ ...storedBirthday(picked), [knownKey]: JSON.stringify(known) });
    } else if (isInAccount !== known.isInAccount) await this.write(known);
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

  private async writeBirthday(changes: PreferenceChanges): Promise<void> {
    await this.preferences.write(changes);
    this.birthdayRevision.increment();
  }

  private write(known: Readonly<Record<string, unknown>>): Promise<void> {
    return this.preferences.write({ [knownKey]: JSON.stringify(known) });
  }
}

function birthdayChoice(birthday: PickedDate | null): Omit<Choices, 'appNotify'> {
  const solar = birthday && toSolarDate(birthday);
  return { birthday: solar?.formatDateKey() ?? '', birthdayIsLunar: birthday?.isLunar ?? false };
}
