import { join } from 'node:path';
import type { AppFiles } from '../src/platform/files.ts';
import type { Http } from '../src/platform/http.ts';
import type { Links } from '../src/platform/links.ts';
import type { Secrets } from '../src/platform/secrets.ts';
import { AppFolders } from './device/app_folders.ts';
import { defaultKeyFile, EncryptedSecrets } from './device/encrypted_secrets.ts';
import { FilePreferences } from './device/file_preferences.ts';
import { NodeHttp } from './device/node_http.ts';
import { SqliteDatabases } from './device/sqlite_databases.ts';
import { SystemLinks } from './device/system_links.ts';

/** What all windows share. */
export interface HostPorts {
  readonly preferences: FilePreferences;
  readonly databases: SqliteDatabases;
  readonly files: AppFiles;
  readonly http: Http;
  readonly secrets: Secrets;
  readonly links: Links;
}

export async function openHostPorts(dataFolder: string): Promise<HostPorts> {
  const [preferences, secrets, files] = await Promise.all([
    FilePreferences.open(join(dataFolder, 'preferences.json')),
    FilePreferences.open(join(dataFolder, 'secrets.json')),
    AppFolders.open(join(dataFolder, 'files')),
  ]);
  return {
    preferences,
    databases: new SqliteDatabases(dataFolder),
    files,
    http: new NodeHttp(),
    secrets: new EncryptedSecrets(secrets, defaultKeyFile()),
    links: new SystemLinks(),
  };
}
