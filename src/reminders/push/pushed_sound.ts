/*
 * Posts the sound for pushes to the service at the start and whenever the registration id, the
 * settings or the session change. All these triggers go through one serial queue, so runs do not
 * overlap while they compare and update what was told. A run posts only what differs from the last
 * accepted content, and a refused post is tried again after two minutes.
 */
import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import { SerialQueue } from '../../base/async/serial_queue.ts';
import type { Cancel, Clock } from '../../base/time/clock.ts';
import type { UserManager } from '../../cloud/session/user_manager.ts';
import type { ReminderSounds } from '../sounds/reminder_sounds.ts';
import type { PushService } from './push_service.ts';

interface PushedSoundNeeds {
  readonly clock: Clock;
  readonly push: Pick<PushService, 'registrationId'>;
  readonly settings: Pick<AppSettings, 'settingsChanges'>;
  readonly sounds: Pick<ReminderSounds, 'prepareReminderSound'>;
  readonly users: UserManager;
}

const retryDelay = 120_000;

/** Lets the service know with which sound it is to push. */
export class PushedSound {
  private readonly runs = new SerialQueue();
  private told = '';
  private cancelRetry: Cancel | null = null;

  constructor(private readonly needs: PushedSoundNeeds) {}

  start(): void {
    const { push, settings, users } = this.needs;
    for (const change of [push.registrationId, settings.settingsChanges, users.sessionChangeCount]) {
      change.listen(() => void this.requestReminderSoundSync());
    }
    void this.requestReminderSoundSync();
  }

  requestReminderSoundSync(): Promise<void> {
    return this.runs.run(async () => {
      // This run does the work of a retry that still waits, which would otherwise come on top of
      // it.
      this.cancelRetry?.();
      const { clock, push, sounds, users } = this.needs;
      const registrationId = push.registrationId.value;
      if (!users.hasUsableCloudSession || registrationId === '') return;
      // Without a sound it is pushed silently.
      const body = { registration_id: registrationId, sound: (await sounds.prepareReminderSound()) ?? '' };
      // The user's id is included so that another account with the same address and sound is
      // posted anew.
      const told = `${users.currentUser?.id} ${JSON.stringify(body)}`;
      if (told === this.told) return;
      const { ok } = await users.postJson('reminders/sound', body, { authorised: true });
      if (ok) this.told = told;
      else this.cancelRetry = clock.after(retryDelay, () => void this.requestReminderSoundSync());
    });
  }
}
