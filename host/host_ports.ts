/*
 * Builds, for one data folder, the objects through which the app reaches the machine: files,
 * settings, databases, reminders, network, links and calendars. What has to be read or started
 * first is awaited together, and the rest is made around it afterwards. The lock on the folder is
 * handed to the parts that keep data there, and several of them report repairs to the databases
 * object.
 */
import { join } from 'node:path';
import type { DevicePorts } from '../device/device_ports.ts';
import { HostLaunches } from '../device/launches/host_launches.ts';
import { HostReminders, type Ringer } from '../device/reminders/host_reminders.ts';
import { SystemClock } from '../src/base/time/clock.ts';
import type { DatabaseRepair } from '../src/platform/sqlite.ts';
import { AppFolders } from './device/app_folders.ts';
import { defaultKeyFile, EncryptedSecrets } from './device/encrypted_secrets.ts';
import { FilePreferences } from './device/file_preferences.ts';
import { FolderDatabases } from './device/folder_databases.ts';
import type { HeldFile } from './device/held_file.ts';
import { NodeHttp } from './device/node_http.ts';
import { OldFolder } from './device/old_folder.ts';
import { SystemLinks } from './device/system_links.ts';
import { DesktopCalendars } from './device_calendars/desktop_calendars.ts';
import { zoneOfMachine } from './reminders/local_time.ts';
import { ReminderFile } from './reminders/reminder_file.ts';

/** What all windows share. */
export interface HostPorts extends DevicePorts {
  readonly preferences: FilePreferences;
  readonly launches: HostLaunches;
}

/** Opens the ports of a data folder. `lock` stands for the right to write into it. */
export async function openHostPorts(
  dataFolder: string,
  lock: HeldFile,
  ringer: Ringer,
): Promise<HostPorts & { readonly reminders: HostReminders; readonly http: NodeHttp }> {
  // Made first, because `needs` passes repairs on to it.
  const databases = new FolderDatabases(dataFolder, { folder: lock });
  // Reminders and launches share this clock.
  const clock = new SystemClock();
  const needs = { folder: lock, repaired: (repair: DatabaseRepair) => databases.addRepair(repair) };
  // These four do not depend on each other, so they open side by side. If one fails, the whole
  // call rejects and no ports are returned.
  const [preferences, secrets, files, reminders] = await Promise.all([
    FilePreferences.open(join(dataFolder, 'preferences.json'), needs),
    FilePreferences.open(join(dataFolder, 'secrets.json'), needs),
    AppFolders.open(join(dataFolder, 'files'), lock),
    HostReminders.start({
      clock,
      storage: new ReminderFile(join(dataFolder, 'reminders.json'), needs),
      ringer,
      zone: zoneOfMachine,
    }),
  ]);
  // The secrets file is opened like the preferences, but callers get it only wrapped in
  // encryption. The calendars do not touch the bus until they are first asked.
  return {
    preferences,
    databases,
    files,
    http: new NodeHttp(),
    secrets: new EncryptedSecrets(secrets, defaultKeyFile()),
    links: new SystemLinks(),
    reminders,
    launches: new HostLaunches(clock),
    deviceCalendars: new DesktopCalendars(),
    oldDatabases: new OldFolder(join(dataFolder, 'cvcalendar'), needs),
  };
}
