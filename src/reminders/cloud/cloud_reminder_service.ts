import { syncDataTypeCodes } from '../../app_state/enumerations.ts';
import { ServiceKey } from '../../app_state/services.ts';
import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import { CanceledException } from '../../base/async/canceled_exception.ts';
import { SerialQueue } from '../../base/async/serial_queue.ts';
import { parseInteger } from '../../base/text/stored_values.ts';
import type { Cancel } from '../../base/time/clock.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import type { CloudRun } from '../../cloud/cloud_access.ts';
import type { CloudEngine } from '../../cloud/cloud_engine.ts';
import { KeptRows } from '../../cloud/pull/kept_rows.ts';
import type { SyncQueueManager } from '../../cloud/queue/sync_queue_manager.ts';
import type { UserManager } from '../../cloud/session/user_manager.ts';
import { isCloudSyncEnabledForDataType } from '../../cloud/sync_scopes.ts';
import type { Device } from '../../platform/device.ts';
import { HttpError } from '../../platform/http.ts';
import type { NotificationManager } from '../plan/notification_manager.ts';
import type { LaterRequest, PushService } from '../push/push_service.ts';
import type { BackgroundRinging } from '../settings/background_ringing.ts';
import { type AcceptedItem, AcceptedReminders } from './accepted_reminders.ts';
import type { RemindedItem } from './reminded_item.ts';
import { knowsNoDays, type ReminderRequest, sendReminders } from './reminder_requests.ts';
import { dayByDay, type ItemRows, marksOf, rowsByItem, splitRowsIntoRequests } from './reminder_rows.ts';

interface CloudReminderNeeds {
  readonly device: Pick<Device, 'clock' | 'preferences'>;
  readonly settings: Pick<
    AppSettings,
    'syncScopeRevision' | 'enableCloudSync' | 'isSyncScopeEnabled' | 'enableAppNotifications'
  >;
  readonly users: UserManager;
  readonly queue: Pick<SyncQueueManager, 'database' | 'waiting'>;
  readonly engine: Pick<CloudEngine, 'changes' | 'losses' | 'isPulling' | 'pullAll'>;
  readonly notifications: Pick<NotificationManager, 'planned' | 'upcoming' | 'lacks'>;
  /** Where the device is reached by pushes; empty for nowhere. */
  readonly registrationId?: () => string;
  /** Only on a phone, which hears of its own reminders from the service once the app is closed. */
  readonly push?: () => Pick<PushService, 'sendLater'> | null;
  readonly background?: Pick<BackgroundRinging, 'saved' | 'noteReport'>;
}

const minute = 60_000;
const longestRetryMinutes = 15;
const mostWithdrawn = 50;
/** The service's answer when an item was changed elsewhere. */
const pullFirst = 409;

/**
 * Lets the service know what is to ring, so that it can mail it. After each plan it is told what has changed since it last
 * heard: there is no other list to keep.
 */
export class CloudReminderService {
  private readonly work = new SerialQueue();
  private next: Promise<void> | null = null;
  private listening: readonly Cancel[] = [];
  private failures = 0;
  private cancelRetry: Cancel | null = null;
  private isStopped = false;

  constructor(private readonly needs: CloudReminderNeeds) {}

  start(): void {
    const { engine, notifications, settings, users } = this.needs;
    const changes = [
      notifications.planned,
      users.sessionChangeCount,
      settings.syncScopeRevision,
      engine.changes,
    ];
    this.listening = [
      ...changes.map(change => change.listen(() => void this.reconcile())),
      engine.losses.listen(() => void this.tellAgain()),
    ];
    void this.reconcile();
  }

  /** Called when another window takes over. */
  stop(): void {
    this.isStopped = true;
    for (const cancel of this.listening) cancel();
    this.cancelRetry?.();
  }

  /**
   * Tells the service that somebody looks at the app: reminders that go by the clock go by that of this device. Never
   * fails.
   */
  async noteUse(): Promise<void> {
    const { settings, users } = this.needs;
    if (!users.hasUsableCloudSession) return;
    // Where this device is silent, what was due is still news on others.
    const use = { is_silent: !settings.enableAppNotifications, timezone: deviceTimeZone().name };
    await users.postJson('reminders/in_use', use, { authorised: true }).catch(() => {});
  }

  /** Resolves when the service has heard of all that is planned now, or could not be told. Never fails. */
  reconcile(): Promise<void> {
    this.next ??= this.work.run(async () => {
      this.next = null;
      this.cancelRetry?.();
      try {
        if (await this.tellChanges()) this.failures = 0;
        else this.tryAgain();
      } catch (error) {
        // Somebody has signed out or in, and then this runs again.
        if (error instanceof CanceledException) return;
        console.error('Reminder renewal deferred:', error);
        this.tryAgain();
      }
    });
    return this.next;
  }

  /**
   * Called when the account leaves this device: the service forgets what it was told here. Without an answer, the next
   * session of the account on this device puts it right. Never fails.
   */
  withdrawForAccount(userId: number, token: string | null): Promise<void> {
    return this.work.run(async () => {
      const { device, push, users } = this.needs;
      // What waits to be sent later would go out for whoever signs in next.
      push?.()?.sendLater([]);
      const accepted = new AcceptedReminders(device, userId);
      const items = accepted.read();
      if (items.size === 0) return;
      try {
        await accepted.open(items);
        if (token === null) return;
        const request = { path: 'reminders/cancel_all', body: {}, outcome: withoutReminders(items) };
        const code = await sendReminders(request, { users, token, isWanted: () => !this.isStopped });
        if (code === 0) await accepted.note(request.outcome);
      } catch (error) {
        console.error('logout 取消远端提醒异常:', error);
      }
    });
  }

  /** Called when nobody knows what the service still has of the list. It is told anew once the pull ends. */
  private tellAgain(): Promise<void> {
    const { device, users } = this.needs;
    const accepted = new AcceptedReminders(device, users.currentUser?.id ?? 0);
    return this.work.run(() => accepted.open(accepted.read()));
  }

  /** Tells the service what has changed in the plan. False when some of it has to be tried again. */
  private async tellChanges(): Promise<boolean> {
    const { device, engine, notifications, users } = this.needs;
    const userId = users.currentUser?.id ?? 0;
    const isCurrent = () =>
      !this.isStopped && users.hasUsableCloudSession && users.currentUser?.id === userId;
    // This runs again when a pull ends, and when there is a plan.
    if (!isCurrent() || engine.isPulling || !notifications.upcoming) return true;
    const accepted = new AcceptedReminders(device, userId);
    const known = accepted.read();
    const wanted = rowsByItem(notifications.upcoming.filter(({ item }) => item && this.isSynced(item)));
    const changed = [...wanted].filter(([id, item]) => !accepted.has(known.get(id), marksOf(item)));
    const gone = [...known].filter(
      ([id, item]) => !wanted.has(id) && !notifications.lacks(item.type) && !accepted.has(item, []),
    );
    const saved = this.needs.background?.saved ?? 0;
    if (changed.length === 0 && gone.length === 0) {
      this.needs.background?.noteReport(saved, null);
      return true;
    }

    const requests = [
      ...withdrawals(gone),
      ...(await this.reports(
        changed.map(([, item]) => item),
        { userId, isCurrent },
      )),
    ];
    await accepted.open(new Map(requests.flatMap(({ outcome }) => [...outcome])));
    const push = this.needs.push?.();
    // The app may be closed before the requests have left.
    const isSentLater = push?.sendLater([...this.changesAhead(), ...requests].map(laterRequest));
    try {
      const isDone = await this.send(requests, { accepted, isCurrent });
      if (isDone) {
        this.needs.background?.noteReport(saved, null);
        push?.sendLater([]);
      }
      return isDone;
    } catch (error) {
      if (push && error instanceof HttpError)
        this.needs.background?.noteReport(saved, isSentLater ? 'network' : 'start');
      throw error;
    }
  }

  /** Sets aside what other devices have reported of items that were changed here: it does not hold any more. */
  private changesAhead(): readonly LaterRequest[] {
    const changed = this.needs.queue.waiting.filter(({ entityType }) =>
      ['event', 'todo'].includes(entityType),
    );
    const ids = changed.slice(0, mostWithdrawn).map(({ entityId }) => entityId);
    return ids.length > 0 ? [{ path: 'reminders/set_aside', body: { client_ids: ids } }] : [];
  }

  /** Sends requests, one after the other. False when some of them have to be tried again. */
  private async send(
    requests: readonly ReminderRequest[],
    run: { readonly accepted: AcceptedReminders; isCurrent(): boolean },
  ): Promise<boolean> {
    const { accepted, isCurrent } = run;
    const { engine, users } = this.needs;
    let isDone = true;
    for (const request of requests) {
      const token = users.tokenFor(users.api.buildUserUrl(request.path));
      const code = await sendReminders(request, { users, token, isWanted: isCurrent });
      if (code === 0) await accepted.note(request.outcome);
      else if (code !== knowsNoDays || !(await this.send(request.dayByDay?.() ?? [], run))) isDone = false;
      // After a pull that has not helped, the next try is soon enough.
      if (code === pullFirst && this.failures === 0) void engine.pullAll();
    }
    return isDone;
  }

  private isSynced({ type }: RemindedItem): boolean {
    return isCloudSyncEnabledForDataType(this.needs.settings, syncDataTypeCodes[type]);
  }

  /**
   * The requests that report these items. What was changed elsewhere and cannot be read here is left out: nobody knows
   * when that rings.
   */
  private async reports(items: readonly ItemRows[], run: CloudRun): Promise<readonly ReminderRequest[]> {
    const { queue, users } = this.needs;
    const pulled = new KeptRows(queue.database.database, run);
    const [kept, positions] = [await pulled.read(), await pulled.readPositions()];
    const isKept = ({ type, remoteId }: RemindedItem) =>
      kept
        .get(syncDataTypeCodes[type])
        ?.some(({ identity }) => identity === remoteId || parseInteger(identity) === null) ?? false;
    const sourceOf = ({ type, remoteId }: RemindedItem) => {
      const id = parseInteger(remoteId) ?? 0;
      const cursor = positions.get(syncDataTypeCodes[type])?.cursor ?? 0;
      return id > 0 ? { source_id: id, source_cursor: cursor } : {};
    };
    const deviceId = await users.api.getDeviceId();
    const registrationId = this.needs.registrationId?.();
    const sent = items.filter(({ item }) => !item.remoteId || !isKept(item));
    const marks = new Map(sent.map(rows => [rows.item.clientId, marksOf(rows)]));
    const requestOf = (part: readonly ItemRows[]): ReminderRequest => ({
      path: 'reminders/report',
      body: {
        reminders: part.flatMap(({ item, rows }) => rows.map(row => ({ ...row, ...sourceOf(item) }))),
        // Only phones have alarms that ring to the second.
        local_route_enabled: false,
        timezone: deviceTimeZone().name,
        device_id: deviceId,
        ...(registrationId && { registration_id: registrationId }),
      },
      outcome: new Map(
        part.map(({ item }) => [item.clientId, { type: item.type, told: marks.get(item.clientId) ?? [] }]),
      ),
      ...(part.some(({ rows }) => rows.some(({ days }) => days)) && {
        dayByDay: () => splitRowsIntoRequests(part.map(dayByDay)).map(requestOf),
      }),
    });
    return splitRowsIntoRequests(sent).map(requestOf);
  }

  /** Tries again after 1, 2, 4, 8 and 15 minutes; sooner when anything changes. */
  private tryAgain(): void {
    const minutes = Math.min(2 ** this.failures, longestRetryMinutes);
    this.failures++;
    this.cancelRetry = this.needs.device.clock.after(minutes * minute, () => void this.reconcile());
  }
}

function laterRequest({ path, body }: LaterRequest): LaterRequest {
  return { path, body };
}

function withdrawals(items: readonly (readonly [string, AcceptedItem])[]): readonly ReminderRequest[] {
  const requests: ReminderRequest[] = [];
  for (let start = 0; start < items.length; start += mostWithdrawn) {
    const outcome = withoutReminders(items.slice(start, start + mostWithdrawn));
    requests.push({ path: 'reminders/cancel_batch', body: { client_ids: [...outcome.keys()] }, outcome });
  }
  return requests;
}

function withoutReminders(items: Iterable<readonly [string, AcceptedItem]>) {
  return new Map([...items].map(([id, { type }]) => [id, { type, told: [] }]));
}

export const cloudReminderServiceKey = new ServiceKey<CloudReminderService>('cloudReminderService');
