import { join } from 'node:path';
import { SystemClock } from '../src/base/time/clock.ts';
import type { AppFiles } from '../src/platform/files.ts';
import type { Http } from '../src/platform/http.ts';
import type { Links } from '../src/platform/links.ts';
import type { Reminders } from '../src/platform/reminders.ts';
import type { Secrets } from '../src/platform/secrets.ts';
import type { DatabaseRepair } from '../src/platform/sqlite.ts';
import { AppFolders } from './device/app_folders.ts';
import { defaultKeyFile, EncryptedSecrets } from './device/encrypted_secrets.ts';
import { FilePreferences } from './device/file_preferences.ts';
import type { HeldFile } from './device/held_file.ts';
import { HostLaunches } from './device/host_launches.ts';
import { NodeHttp } from './device/node_http.ts';
import { SqliteDatabases } from './device/sqlite_databases.ts';
import { SystemLinks } from './device/system_links.ts';
import { HostReminders, type Ringer } from './reminders/host_reminders.ts';
import { instantOfReading } from './reminders/local_time.ts';
import { ReminderFile } from './reminders/reminder_notes.ts';

/** What all windows share. */
export interface HostPorts {
  readonly preferences: FilePreferences;
  readonly databases: SqliteDatabases;
  readonly files: AppFiles;
  readonly http: Http;
  readonly secrets: Secrets;
  readonly links: Links;
  readonly reminders: Reminders;
  readonly launches: HostLaunches;
}

/** `lock` stands for the right to write into the folder. */
export async function openHostPorts(
  dataFolder: string,
  lock: HeldFile,
  ringer: Ringer,
): Promise<HostPorts & { readonly reminders: HostReminders; readonly http: NodeHttp }> {
  const databases = new SqliteDatabases(dataFolder, { folder: lock });
  const clock = new SystemClock();
  const needs = { folder: lock, repaired: (repair: DatabaseRepair) => databases.addRepair(repair) };
  const [preferences, secrets, files, reminders] = await Promise.all([
    FilePreferences.open(join(dataFolder, 'preferences.json'), needs),
    FilePreferences.open(join(dataFolder, 'secrets.json'), needs),
    AppFolders.open(join(dataFolder, 'files'), lock),
    HostReminders.start({
      clock,
      storage: new ReminderFile(join(dataFolder, 'reminders.json'), needs),
      ringer,
      instantOf: instantOfReading,
    }),
  ]);
  return {
    preferences,
    databases,
    files,
    http: new NodeHttp(),
    secrets: new EncryptedSecrets(secrets, defaultKeyFile()),
    links: new SystemLinks(),
    reminders,
    launches: new HostLaunches(clock),
  };
}
