import { mkdir, mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Sqlite from 'better-sqlite3';
import type { SqliteDatabases } from '../../device/databases/sqlite_databases.ts';
import { HostLaunches } from '../../device/launches/host_launches.ts';
import { HostReminders } from '../../device/reminders/host_reminders.ts';
import { DateTime } from '../../src/base/time/date_time.ts';
import { deviceTimeZone } from '../../src/base/time/device_zone.ts';
import type { ZoneRules } from '../../src/base/time/zone_rules.ts';
import { type AssistantService, noAssistantAbilities } from '../../src/platform/assistant.ts';
import { allAbilities, type Device, type DeviceAbilities } from '../../src/platform/device.ts';
import type { Database, DatabaseRepair } from '../../src/platform/sqlite.ts';
import { AppFolders } from '../device/app_folders.ts';
import { EncryptedSecrets } from '../device/encrypted_secrets.ts';
import { FilePreferences } from '../device/file_preferences.ts';
import { FolderDatabases } from '../device/folder_databases.ts';
import { LoopbackSignIns } from '../device/loopback_sign_ins.ts';
import { OldFolder } from '../device/old_folder.ts';
import { ReminderFile } from '../reminders/reminder_file.ts';
import { ManualClock } from './manual_clock.ts';
import {
  MemoryClipboard,
  SingleWindow,
  TestDemoSession,
  TestLinks,
  TestMicrophone,
  TestPositions,
  TestRinger,
  TestTimeZone,
  TestTray,
  TestUserFiles,
} from './stand_ins.ts';
import { TestCalendars } from './test_calendars.ts';
import { TestHttp } from './test_http.ts';

export interface TestDevice extends Device, AsyncDisposable {
  readonly dataFolder: string;
  readonly preferences: FilePreferences;
  readonly databases: SqliteDatabases;
  readonly userFiles: TestUserFiles;
  readonly http: TestHttp;
  readonly windows: SingleWindow;
  readonly clock: ManualClock;
  readonly timeZone: TestTimeZone;
  readonly clipboard: MemoryClipboard;
  readonly links: TestLinks;
  readonly demoSession: TestDemoSession;
  readonly reminders: HostReminders;
  readonly launches: HostLaunches;
  readonly positions: TestPositions;
  readonly microphone: TestMicrophone;
  readonly tray: TestTray;
  readonly deviceCalendars: TestCalendars;
  /** What has rung, also before the app was started again. */
  readonly ringer: TestRinger;
  /** A database that the app has made, whatever its version: to read what is stored, or to damage it. */
  openFile(name: string): Promise<Database>;
  /** The same machine after the app was ended and started again. This device is of no use any more. */
  reopen(): Promise<TestDevice>;
  /** Removes the folder. `await using` does it by itself. */
  dispose(): Promise<void>;
}

interface TestDeviceOptions {
  /** What the device's clock shows; the morning of 18 June 2025 unless told. */
  readonly now?: DateTime;
  /** The time zone; that of the process unless told. */
  readonly timeZone?: ZoneRules;
  /** The address of a service for accounts. */
  readonly service?: string;
  /** All of them, unless told. */
  readonly abilities?: DeviceAbilities;
  /** Another way to keep databases in this folder. Called again after a restart. */
  readonly openDatabases?: (folder: string) => SqliteDatabases;
  /** The assistant's service that the app would start for itself. */
  readonly assistant?: AssistantService;
}

/** A whole device in this process, in a fresh folder: `await using device = await createTestDevice();` */
export async function createTestDevice(options: TestDeviceOptions = {}): Promise<TestDevice> {
  const folder = await mkdtemp(join(tmpdir(), 'corvel-'));
  const dataFolder = join(folder, 'data');
  await mkdir(dataFolder);

  // The zone comes first: it says which instant a reading of the clock is.
  const timeZone = new TestTimeZone(options.timeZone ?? deviceTimeZone());
  let clock = new ManualClock((options.now ?? DateTime.wall(2025, 6, 18, 9)).instant);
  const { openDatabases = folder => new FolderDatabases(folder) } = options;
  let databases = openDatabases(dataFolder);
  const http = new TestHttp();
  const clipboard = new MemoryClipboard();
  const ringer = new TestRinger();
  const deviceCalendars = new TestCalendars();
  let reminders = await startReminders();

  async function open(): Promise<TestDevice> {
    const links = new TestLinks();
    const needs = { repaired: (repair: DatabaseRepair) => databases.addRepair(repair) };
    const secrets = await FilePreferences.open(join(dataFolder, 'secrets.json'), needs);
    return {
      isDemo: false,
      demoSession: new TestDemoSession(),
      saveProblem: null,
      servers: { service: options.service, daysOff: '' },
      system: { name: 'linux', version: '6.1', processor: 'x64' },
      abilities: options.abilities ?? allAbilities,
      dataFolder,
      preferences: await FilePreferences.open(join(dataFolder, 'preferences.json'), needs),
      databases,
      files: await AppFolders.open(join(dataFolder, 'files')),
      userFiles: new TestUserFiles(),
      http,
      secrets: new EncryptedSecrets(secrets, join(folder, 'secrets.key')),
      windows: new SingleWindow(),
      clock,
      timeZone,
      clipboard,
      links,
      browserSignIns: new LoopbackSignIns(links, clock),
      reminders,
      launches: new HostLaunches(clock),
      positions: new TestPositions(),
      microphone: new TestMicrophone(),
      assistant: {
        async start() {
          if (!options.assistant) throw new Error('The test has no service for the assistant');
          return options.assistant;
        },
        findAbilities: async () => noAssistantAbilities,
        prepare: async () => noAssistantAbilities,
      },
      tray: new TestTray(),
      deviceCalendars,
      oldDatabases: new OldFolder(join(dataFolder, 'cvcalendar'), needs),
      ringer,
      openFile,
      reopen,
      dispose,
      [Symbol.asyncDispose]: dispose,
    };
  }

  function startReminders(): Promise<HostReminders> {
    return HostReminders.start({
      clock,
      storage: new ReminderFile(join(dataFolder, 'reminders.json')),
      ringer,
      zone: deviceTimeZone,
    });
  }

  async function openFile(name: string): Promise<Database> {
    const stored = new Sqlite(join(dataFolder, name), { readonly: true });
    const version = Number(stored.pragma('user_version', { simple: true }));
    stored.close();
    return databases.open(name, { version, async upgrade() {} });
  }

  async function reopen(): Promise<TestDevice> {
    databases.closeAll();
    databases = openDatabases(dataFolder);
    await reminders.stop();
    clock = new ManualClock(clock.instant);
    reminders = await startReminders();
    return open();
  }

  async function dispose(): Promise<void> {
    databases.closeAll();
    await reminders.stop();
    // Preferences may still be writing their file.
    await rm(folder, { recursive: true, force: true, maxRetries: 5 });
  }

  return open();
}
