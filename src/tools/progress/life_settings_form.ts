/*
 * Holds the state of the form for birthday and target age between opening and saving. The stored
 * settings are read once at construction, and edits stay in `targetAge` and `picked` until `save`
 * writes them through the store. What the form shows is derived on each read from these fields,
 * with a picked date taking precedence over the stored one. Changes go through `update`, so that
 * the view follows them.
 */
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { dateText } from '../../calendar_core/days/date_texts.ts';
import { type PickedDate, toPickedDate, toSolarDate } from '../../calendar_core/lunar/picked_date.ts';
import { computeAge } from '../../events/special_days/birthdays.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { leastTargetAge, lifeSettingsKey, mostTargetAge, usualBirthday } from './life_settings.ts';
import { sendUserBirthday } from './save_user_birthday.ts';

interface LifeSettingsFormInput {
  readonly services: Services;
  /** Called with the birthday if it was picked here, else with null. */
  readonly onSaved: (picked: PickedDate | null) => void;
}

export class LifeSettingsFormState extends ViewState<LifeSettingsFormInput> {
  private readonly store = this.props.services.get(lifeSettingsKey);
  /**
   * Stays null until a date is picked here, which is how `save` tells a new birthday from one
   * already stored.
   */
  private picked: PickedDate | null = null;
  private readonly stored = this.store.loadLifeSettings();
  targetAge = this.stored.targetAge;
  isSaving = false;

  private get today(): DateTime {
    return this.props.services.get(deviceKey).clock.today;
  }

  private get birthday(): PickedDate | null {
    return this.picked ?? this.stored.birthday;
  }

  /** The birthday in words: 1990年1月20日 */
  get birthdayText(): string {
    const day = this.birthday && toSolarDate(this.birthday);
    return day ? dateText(day) : '未设置';
  }

  /** The age as 周岁 and as 虚岁. Null without a birthday. */
  get ages() {
    const day = this.birthday && toSolarDate(this.birthday);
    return day && computeAge(toPickedDate(day), this.today);
  }

  get yearsLeft(): number {
    // With a target of 79 and 36 full years lived, 43 remain. An age beyond the target gives 0
    // rather than a negative number.
    return this.ages ? Math.min(Math.max(this.targetAge - this.ages.zhouSui, 0), this.targetAge) : 0;
  }

  /** The date at which the picker begins. */
  get pickerDate(): PickedDate {
    return this.birthday ?? usualBirthday(this.today);
  }

  /** The action that changes the age by one year. Undefined at the limits. */
  step(by: 1 | -1): (() => void) | undefined {
    const age = this.targetAge + by;
    if (age < leastTargetAge || age > mostTargetAge) return undefined;
    // The new age was worked out when this action was made, so running the same action twice still
    // moves by one year.
    return () =>
      this.update(() => {
        this.targetAge = age;
      });
  }

  pickBirthday(date: PickedDate): void {
    if (toSolarDate(date)?.isAfter(this.today)) {
      this.props.services.get(toastCenterKey).showOverlayToast('生日不能晚于今天');
      return;
    }
    this.update(() => {
      this.picked = date;
    });
  }

  async save(): Promise<void> {
    if (this.isSaving) return;
    this.update(() => {
      this.isSaving = true;
    });
    try {
      await this.store.saveLifeSettings(this.targetAge, this.picked);
      // Not awaited: the local write has succeeded, and the form closes without waiting for the
      // account.
      if (this.picked) void sendUserBirthday(this.props.services, this.picked);
      this.props.onSaved(this.picked);
    } catch (error) {
      console.error('[LifeSettings]', error);
      this.props.services.get(toastCenterKey).showErrorToast('保存失败，请重试');
    } finally {
      this.update(() => {
        this.isSaving = false;
      });
    }
  }
}
