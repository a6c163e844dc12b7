import { join } from 'node:path';
import { SystemClock } from '../src/base/time/clock.ts';
import type { AppFiles } from '../src/platform/files.ts';
import type { Http } from '../src/platform/http.ts';
import type { Links } from '../src/platform/links.ts';
import type { Reminders } from '../src/platform/reminders.ts';
import type { Secrets } from '../src/platform/secrets.ts';
import { AppFolders } from './device/app_folders.ts';
import { defaultKeyFile, EncryptedSecrets } from './device/encrypted_secrets.ts';
import { FilePreferences } from './device/file_preferences.ts';
import type { HeldFile } from './device/held_file.ts';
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
}

/** `lock` stands for the right to write into the folder. */
export async function openHostPorts(
  dataFolder: string,
  lock: HeldFile,
  ringer: Ringer,
): Promise<HostPorts & { readonly reminders: HostReminders }> {
  const [preferences, secrets, files, reminders] = await Promise.all([
    FilePreferences.open(join(dataFolder, 'preferences.json'), lock),
    FilePreferences.open(join(dataFolder, 'secrets.json'), lock),
    AppFolders.open(join(dataFolder, 'files'), lock),
    HostReminders.start({
      clock: new SystemClock(),
      storage: new ReminderFile(join(dataFolder, 'reminders.json'), lock),
      ringer,
      instantOf: instantOfReading,
    }),
  ]);
  return {
    preferences,
    databases: new SqliteDatabases(dataFolder, { folder: lock }),
    files,
    http: new NodeHttp(),
    secrets: new EncryptedSecrets(secrets, defaultKeyFile()),
    links: new SystemLinks(),
    reminders,
  };
}
