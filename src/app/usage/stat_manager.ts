/*
 * Takes the noted events out of an array shared with its creator, turns them into records for the
 * service and hands them to a TelemetryQueue, which stores and sends them. On the way a daily cap
 * drops events of which there were enough, and places reserved for events that the queue refuses
 * are given back. After start, a timer and the moments of the app drive the work: a timer run
 * saves, then flushes. Numbered actions go to the service directly and do not pass through the
 * queue.
 */
import { appMomentsKey } from '../../app_state/app_moments.ts';
import { appVersion } from '../../app_state/app_version.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { type UsageEvents, type UsageParameters, usageEventsKey } from '../../app_state/usage_events.ts';
import type { Cancel } from '../../base/time/clock.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import { deviceInfoFields, reportAction, sendReport } from '../../cloud/session/device_info.ts';
import { type UserManager, userManagerKey } from '../../cloud/session/user_manager.ts';
import type { Device } from '../../platform/device.ts';
import { DailyEventCap, dailyCapKey, dailyCapLimit } from './daily_event_cap.ts';
import { currentAttributionParams } from './launch_attribution.ts';
import { settingsSnapshot } from './settings_snapshot.ts';
import { type QueuedEvent, TelemetryQueue } from './telemetry_queue.ts';
import { TelemetryStorage } from './telemetry_storage.ts';

/**
 * An event as it was when it happened. Instant and user are kept here because the record is built
 * later, when the day may have changed or somebody else may have signed in.
 */
export interface NotedEvent {
  readonly name: string;
  readonly parameters: UsageParameters;
  readonly instant: number;
  /** Id of the user; 0 when nobody was signed in. */
  readonly userId: number;
}

/**
 * Carries the cap key through the queue, so that save can give back the reserved place when the
 * event is refused.
 */
interface CountedEvent extends QueuedEvent {
  readonly capKey: string | null;
}

const flushInterval = 30_000;
const foregroundInterval = 300_000;
const installReportedKey = 'cvdata_install_reported_v1';
/**
 * For these the cap key is also the dedupeKey. The queue stores such keys with its events, so they
 * hold after a restart too.
 */
const oncePerDay = ['vornix_card_view', 'vornix_card_action', 'vornix_feature_action'];

/** Brings the noted events to the service, a batch at a time. */
export class StatManager {
  private readonly cap = new DailyEventCap();
  private readonly device: Device;
  private readonly users: UserManager;
  private readonly usage: UsageEvents;
  private readonly queue: TelemetryQueue;
  /**
   * The instant from which action 4 is due again; 0 makes it due at once.
   */
  private foregroundDue = 0;
  private cancelTimer: Cancel = () => {};

  constructor(
    private readonly services: Services,
    private readonly noted: NotedEvent[],
  ) {
    this.device = services.get(deviceKey);
    this.usage = services.get(usageEventsKey);
    const users = services.get(userManagerKey);
    this.users = users;
    const url = users.api.buildUserUrl('report/event');
    this.queue = new TelemetryQueue({
      storage: new TelemetryStorage(this.device.files),
      clock: this.device.clock,
      // Asked for when the queue builds a new batch. The device fields come last, so a user_id
      // among them replaces the 0.
      identity: async () => ({ app_id: 'cvcal', user_id: 0, ...(await deviceInfoFields(users)) }),
      sender: body => sendReport(users.api, { method: 'POST', url, body }),
    });
  }

  /**
   * To be called once. The first run of work comes after foregroundDue is set, so a start sends
   * action 3 and not action 4 as well. The settings snapshot waits for the tray and is noted after
   * that first run has emptied the array, so a later save takes it.
   */
  start(): void {
    this.services.get(appMomentsKey).join('StatManager', {
      save: () => this.save(),
      hidden: () => {
        // No timer runs while the app is hidden; this flush brings out what was noted until then.
        this.cancelTimer();
        void this.flush();
      },
      back: () => {
        this.foregroundDue = 0;
        this.work();
      },
      closed: () => {
        this.cancelTimer();
        return this.queue.stop();
      },
    });
    this.usage.record('app_startup');
    void this.recordSettings();
    this.foregroundDue = this.device.clock.instant + foregroundInterval;
    this.work();
    void reportAction(this.users, 3);
    void this.reportInstallOnce();
  }

  private async recordSettings(): Promise<void> {
    // The system keeps this setting, not the app.
    const tray = await this.device.tray.abilities().catch(() => null);
    this.usage.record('settings_snapshot', {
      ...settingsSnapshot(this.services.get(appSettingsKey)),
      launch_at_startup: tray?.startsAtLogIn === true,
    });
  }

  private work(): void {
    const { clock } = this.device;
    this.cancelTimer();
    // The old timer is cancelled first because back also calls work, and two chains of timers
    // would otherwise run side by side. With a start at 0, the runs come at 30 s, 60 s and so on,
    // and the one at 300 s sends action 4.
    this.cancelTimer = clock.after(flushInterval, () => this.work());
    if (clock.instant >= this.foregroundDue) {
      this.foregroundDue = clock.instant + foregroundInterval;
      void reportAction(this.users, 4);
    }
    void this.flush();
  }

  private async reportInstallOnce(): Promise<void> {
    const { preferences } = this.device;
    // The key is written after the service has accepted action 1. Without that answer it stays
    // unset, and the next start tries again.
    if (preferences.getBool(installReportedKey) || !(await reportAction(this.users, 1))) return;
    this.usage.record('app_install', {
      ...{ install_method: 'npm', source: 'app' },
      ...currentAttributionParams(this.device),
    });
    await preferences
      .write({ [installReportedKey]: true })
      .catch(error => console.error('[StatManager]', error));
  }

  private async flush(): Promise<void> {
    await this.save();
    await this.queue.flush();
  }

  private async save(): Promise<void> {
    // Emptying the array in one step keeps overlapping calls from taking an event twice. What is
    // noted during the wait below stays for the next call.
    const events = this.noted.splice(0).flatMap(event => this.count(event) ?? []);
    if (events.length === 0) return;
    // Begins with all events, so that a failed enqueue gives back every reserved place; a
    // successful one narrows this to the events without room.
    let refused: readonly CountedEvent[] = events;
    try {
      refused = await this.queue.enqueue(events);
    } catch {
      console.info('[StatManager] telemetry enqueue/persistence failed');
    }
    for (const { capKey, record } of refused) {
      if (capKey !== null) this.cap.release(capKey, record.params.occurred_date);
    }
  }

  /** An event for the queue. Null when there were enough of its kind on that day. */
  private count({ name, parameters, instant, userId }: NotedEvent): CountedEvent | null {
    const texts = Object.fromEntries(Object.entries(parameters).map(([key, value]) => [key, String(value)]));
    // The day is that of the device's zone, while occurred_at is in UTC. At UTC+8, an event at
    // 16:30 UTC on 18 June belongs to 19 June and has an offset of 28,800,000 / 60,000 = 480
    // minutes.
    const time = DateTime.inZone(instant, deviceTimeZone());
    const day = time.formatDateKey();
    const capKey = dailyCapKey(name, texts);
    if (capKey !== null && !this.cap.reserve(capKey, day)) return null;
    // Tells the service that the number of these events is limited. Without a cap key this is
    // false, and spreading false adds no field.
    const sampling = capKey !== null && (dailyCapLimit(capKey) === 1 ? 'daily_usage_v1' : 'daily_cap20_v1');
    const isSignedIn = String(userId !== 0);
    // The event's own parameters come first, so the fields below win when a name occurs twice.
    const params = {
      ...texts,
      ...(sampling && { telemetry_sampling: sampling }),
      telemetry_source: 'vornix_client',
      telemetry_schema: 'vornix_events_v1',
      occurred_at: time.toUtc().toIso(),
      occurred_date: day,
      utc_offset_minutes: String(Math.trunc(deviceTimeZone().offsetAt(instant) / 60_000)),
      __ctx_user_id: String(userId),
      __ctx_logged_in: isSignedIn,
      __ctx_app_version: appVersion,
      client_app_version: appVersion,
      context_logged_in: isSignedIn,
    };
    console.info(`[StatManager] reportEvent: ${name}`);
    return { record: { event: name, params }, dedupeKey: oncePerDay.includes(name) ? capKey : null, capKey };
  }
}
