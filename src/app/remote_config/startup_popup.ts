import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { Cancel } from '../../base/time/clock.ts';
import type { Device } from '../../platform/device.ts';
import { whenUndisturbed } from '../../ui_common/dialogs/when_undisturbed.ts';
import type { RemoteAdSlot } from './remote_ad_slot.ts';
import type { RemoteConfigManager } from './remote_config_manager.ts';
import { remotePopupKey } from './remote_popup_key.ts';

const minute = 60_000;

/** Shows the notice of the service, at most one in each run of the app. */
export class StartupPopup {
  private shownThisSession = false;
  private cancelDelay: Cancel = () => {};

  constructor(
    private readonly services: Services,
    private readonly config: Pick<RemoteConfigManager, 'startupPopupSlot'>,
  ) {}

  /** Plans the notice, when the app has started and when the service may have another one. */
  scheduleStartupPopup(): void {
    this.cancelDelay();
    const slot = this.slotToShow;
    if (!slot) return;
    const { clock } = this.services.get(deviceKey);
    let isWanted = true;
    const cancelTimer = clock.after(slot.showDelaySeconds * 1_000, () =>
      this.showWhenUndisturbed(() => isWanted).catch(error => console.error('[StartupPopup]', error)),
    );
    this.cancelDelay = () => {
      isWanted = false;
      cancelTimer();
    };
  }

  private get slotToShow(): RemoteAdSlot | null {
    const slot = this.shownThisSession ? null : this.config.startupPopupSlot;
    return slot && isStartupPopupDue(this.services.get(deviceKey), slot) ? slot : null;
  }

  private async showWhenUndisturbed(isWanted: () => boolean): Promise<void> {
    const show = await this.services.get(remotePopupKey)();
    await whenUndisturbed(this.services);
    // The time of the notice may be over by now.
    const slot = isWanted() ? this.slotToShow : null;
    if (!slot) return;
    this.shownThisSession = true;
    show(slot);
    await recordStartupPopupShown(this.services.get(deviceKey), slot);
  }
}

type Counting = Pick<Device, 'clock' | 'preferences'>;

function isStartupPopupDue(device: Counting, slot: RemoteAdSlot): boolean {
  const { cooldownMinutes, maxShowCountPerDay } = slot;
  const lastShownAt = device.preferences.getNumber(`${keyOf(slot)}.last_shown_at`);
  const isResting =
    lastShownAt !== null && Math.floor((device.clock.instant - lastShownAt) / minute) < cooldownMinutes;
  return !isResting && (maxShowCountPerDay === 0 || countToday(device, slot) < maxShowCountPerDay);
}

async function recordStartupPopupShown(device: Counting, slot: RemoteAdSlot): Promise<void> {
  const key = keyOf(slot);
  await device.preferences.write({
    [`${key}.last_shown_at`]: device.clock.instant,
    [`${key}.last_day`]: device.clock.today.formatDateKey(),
    [`${key}.shown_count`]: countToday(device, slot) + 1,
  });
}

function countToday({ clock, preferences }: Counting, slot: RemoteAdSlot): number {
  const isToday = preferences.getString(`${keyOf(slot)}.last_day`) === clock.today.formatDateKey();
  return isToday ? (preferences.getNumber(`${keyOf(slot)}.shown_count`) ?? 0) : 0;
}

function keyOf({ id }: RemoteAdSlot): string {
  return `startup_popup_ad.${id}`;
}
