import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import { SerialQueue } from '../../base/async/serial_queue.ts';
import { withTimeLimit } from '../../base/async/time_limit.ts';
import type { Listenable } from '../../base/change/change_notifier.ts';
import { readText } from '../../base/text/stored_values.ts';
import type { Cancel, Clock } from '../../base/time/clock.ts';
import type { UserManager } from '../../cloud/session/user_manager.ts';
import type { Preferences } from '../../platform/preferences.ts';
import { pushedUserKey } from '../../platform/pushed_reminder.ts';
import type { ReminderSounds } from '../sounds/reminder_sounds.ts';
import type { PushService } from './push_service.ts';

interface PushRegistrationNeeds {
  readonly clock: Clock;
  readonly preferences: Pick<Preferences, 'getNumber' | 'write'>;
  readonly push: Pick<PushService, 'subscribe' | 'unsubscribe'>;
  readonly settings: Pick<AppSettings, 'settingsChanges' | 'enableAppNotifications'>;
  readonly sounds: Pick<ReminderSounds, 'prepareReminderSound'>;
  readonly users: UserManager;
  /** Notifies when the user may have allowed notices. */
  readonly permissionChanges: Listenable;
  /** Notifies when the service has lost some of what it was told. */
  readonly losses: Listenable;
}

const retryDelay = 120_000;
/** Without the internet, some browsers never answer. */
const patience = 30_000;

/** Lets the service know where and with which sound it is to push, for as long as somebody here wants to hear of it. */
export class PushRegistration {
  /** Where this phone is reached; empty for nowhere. */
  registrationId = '';
  private readonly runs = new SerialQueue();
  private key: string | null = null;
  private told = '';
  private cancelRetry: Cancel | null = null;

  constructor(private readonly needs: PushRegistrationNeeds) {}

  start(): void {
    const { losses, permissionChanges, settings, users } = this.needs;
    losses.listen(() => {
      this.key = null;
      this.told = '';
      void this.requestReminderSoundSync();
    });
    for (const change of [permissionChanges, settings.settingsChanges, users.sessionChangeCount]) {
      change.listen(() => void this.requestReminderSoundSync());
    }
    void this.requestReminderSoundSync();
  }

  /** Tells the service whatever it does not know yet. Never fails. */
  requestReminderSoundSync(): Promise<void> {
    return this.runs.run(async () => {
      this.cancelRetry?.();
      try {
        if (await this.tell()) return;
      } catch (error) {
        // The message may hold the address.
        console.error('[PushRegistration]', error instanceof Error ? error.name : '');
      }
      this.cancelRetry = this.needs.clock.after(retryDelay, () => void this.requestReminderSoundSync());
    });
  }

  /** Ends the pushes. Whatever still comes names nothing from now on. */
  async end(): Promise<void> {
    const { preferences, push } = this.needs;
    this.registrationId = '';
    this.told = '';
    if (preferences.getNumber(pushedUserKey) === null) return;
    await preferences.write({ [pushedUserKey]: null });
    // Nobody waits for a browser that waits for its push service.
    push.unsubscribe().catch(() => console.error('[PushRegistration] the subscription goes on'));
  }

  private get listener(): number | null {
    const { settings, users } = this.needs;
    const isWanted = users.hasUsableCloudSession && settings.enableAppNotifications;
    return isWanted ? (users.currentUser?.id ?? null) : null;
  }

  /** Brings the service up to date. False when it has to be tried again. */
  private async tell(): Promise<boolean> {
    const { clock, preferences, push, sounds, users } = this.needs;
    const { listener } = this;
    if (listener === null) {
      await this.end();
      return true;
    }
    this.key ??= readText((await users.getJson('reminders/push_key', {}, { authorised: true })).data?.key);
    if (this.key === null) return false;
    const registrationId = await withTimeLimit(clock, patience, push.subscribe(this.key));
    if (registrationId === null) return true;
    if (listener === this.listener) await preferences.write({ [pushedUserKey]: listener });
    // Somebody has signed out meanwhile, and then this runs again.
    if (listener !== this.listener) return true;
    this.registrationId = registrationId;
    // Without a sound it is pushed silently.
    const body = { registration_id: registrationId, sound: (await sounds.prepareReminderSound()) ?? '' };
    // With each new session the service forgets where and how to push.
    const told = JSON.stringify([body, users.tokenFor(users.api.buildUserUrl('reminders/sound'))]);
    if (told === this.told) return true;
    const { ok } = await users.postJson('reminders/sound', body, { authorised: true });
    if (ok) this.told = told;
    return ok;
  }
}
