import { appMomentsKey } from '../app_state/app_moments.ts';
import { dataNoticesKey } from '../app_state/data_notices.ts';
import type { DataStore } from '../app_state/data_store.ts';
import { deviceKey } from '../app_state/device_services.ts';
import { changeEffectsKey } from '../app_state/effects.ts';
import type { FolderStart } from '../app_state/folder_start.ts';
import type { Services } from '../app_state/services.ts';
import { appSettingsKey } from '../app_state/settings/app_settings.ts';
import { settingsTable } from '../app_state/settings/settings_table.ts';
import { usageEventsKey } from '../app_state/usage_events.ts';
import { CalendarMoveLock, calendarMoveLockKey } from './calendar_move_lock.ts';
import { CloudEngine, cloudEngineKey } from './cloud_engine.ts';
import { SyncTriggers, syncTriggersKey } from './live/sync_triggers.ts';
import { SyncQueueManager, syncQueueManagerKey } from './queue/sync_queue_manager.ts';
import { AccountData, accountDataKey } from './session/sign_out/account_data.ts';
import { UserManager, userManagerKey } from './session/user_manager.ts';
import { SyncOverview, syncOverviewKey } from './unsent/sync_overview.ts';

const shortAbsence = 60_000;
/** The files of all stores whose records the cloud has. */
const storeFiles = [
  ...[
    'events.db',
    'accounts.db',
    'todos.db',
    'todo_accounts.db',
    'todo_tag.db',
    'notes.db',
    'note_groups.db',
  ],
  ...['records.db', 'record_groups.db', 'record_tags.db', 'courses.db', 'arranges.db'],
];

/** Choices that a sign-out resets: lists and forms would begin for the next user where the last one has left them. */
const lastChoices = ['todoView', 'lastTodoTagIds', 'lastTodoListId', 'lastEventCategoryId'] as const;

export function startCloud(services: Services): FolderStart {
  const effects = services.get(changeEffectsKey);
  const settings = services.get(appSettingsKey);
  const queue = new SyncQueueManager({
    device: services.get(deviceKey),
    settings,
    effects,
    usage: services.get(usageEventsKey),
  });
  services.provide(syncQueueManagerKey, queue);
  services.provide(calendarMoveLockKey, new CalendarMoveLock());
  effects.join({
    queue: changes => queue.queue(changes),
    cancelCalendarSyncTasks: (_, categoryIds) => queue.cancelCalendarSyncTasks(categoryIds),
  });
  settings.syncScopeRevision.listen(() => queue.processQueue());
  services.get(appMomentsKey).join('SyncQueueManager', {
    started: () => queue.init(),
    save: () => queue.persistAndProcess(),
    back: () => queue.retryDelayedTasks(),
    closed: () => queue.stop(),
  });
  const stores = startSession(services, queue);
  const users = services.find(userManagerKey);
  const { clock, databases } = services.get(deviceKey);
  const notices = services.get(dataNoticesKey);
  // Asked at once: the stores are about to make missing files anew.
  const areThere = Promise.all(storeFiles.map(name => databases.exists(name)));
  const hasLostFiles = areThere.then(
    found => found.includes(false),
    () => false,
  );
  const engine = new CloudEngine({ clock, databases, hasLostFiles, notices, settings, queue, users });
  services.provide(cloudEngineKey, engine);
  services.get(appMomentsKey).join('CloudEngine', {
    started: () => engine.start(),
    closed: () => engine.stop(),
  });
  if (users && !services.get(deviceKey).isDemo) {
    const { clock } = services.get(deviceKey);
    const triggers = new SyncTriggers({ clock, settings, users, queue, engine });
    services.provide(syncTriggersKey, triggers);
    services.get(appMomentsKey).join('SyncTriggers', {
      started: () => triggers.start(),
      hidden: () => triggers.hidden(),
      back: () => triggers.back(),
      closed: () => triggers.stop(),
    });
  }
  if (users) {
    const { clock } = services.get(deviceKey);
    const triggers = services.find(syncTriggersKey);
    const overview = new SyncOverview({ clock, settings, users, queue, engine, triggers });
    services.provide(syncOverviewKey, overview);
  }
  return { stores, later: [{ label: 'CloudSender', run: () => engine.addSender() }] };
}

function startSession(services: Services, queue: SyncQueueManager): readonly DataStore[] {
  const device = services.get(deviceKey);
  const { service: address } = device.servers;
  if (address === undefined) return [];
  const settings = services.get(appSettingsKey);
  const effects = services.get(changeEffectsKey);
  const data = new AccountData(queue, device.databases);
  data.join('云端进度', {
    async move(formerId, userId) {
      const { moveRows } = await import('./pull/kept_rows.ts');
      await moveRows(queue.database.database, formerId, userId);
    },
  });
  data.join('清理上次的选择', {
    remove() {
      const initial = Object.fromEntries(lastChoices.map(name => [name, settingsTable[name].initial]));
      settings.change(initial);
      return settings.saveAllSettings();
    },
  });
  // The examples belong to no account.
  const users = new UserManager({ device, address, settings, effects, data: device.isDemo ? null : data });
  services.provide(accountDataKey, data).provide(userManagerKey, users);
  // This joins before `CloudEngine`, so that nothing is sent or fetched for an account that is leaving.
  services.get(appMomentsKey).join('LogoutCleanup', {
    started: () => users.resumeInterruptedLogoutCleanup(),
  });
  services.get(appMomentsKey).join('UserManager', {
    // Nobody waits for this answer: it may never come.
    started: () => void users.refreshUserInfo(),
    back(away) {
      if (away >= shortAbsence) void users.refreshUserInfo();
    },
    closed: () => users.stop(),
  });
  return [users];
}
