/*
 * Gathers the device's services in one read-only set of types, with nothing that runs. Windows
 * share these services, so a call whose answer depends on the window has to carry its name.
 */
import type { Listenable } from '../src/base/change/change_notifier.ts';
import type { DeviceCalendars } from '../src/platform/device_calendars.ts';
import type { AppFiles, PickedFile } from '../src/platform/files.ts';
import type { Http } from '../src/platform/http.ts';
import type { Links } from '../src/platform/links.ts';
import type { LoadedPreferences } from '../src/platform/loaded_preferences.ts';
import type { OldDatabases } from '../src/platform/old_databases.ts';
import type { Reminders } from '../src/platform/reminders.ts';
import type { Secrets } from '../src/platform/secrets.ts';
import type { SqliteDatabases } from './databases/sqlite_databases.ts';

/** What all windows share. */
export interface DevicePorts {
  readonly preferences: LoadedPreferences;
  readonly databases: SqliteDatabases;
  readonly files: AppFiles;
  readonly http: Http;
  readonly secrets: Secrets;
  readonly links: Links;
  readonly reminders: Reminders;
  readonly launches: WindowLaunches;
  readonly deviceCalendars: DeviceCalendars;
  readonly oldDatabases: OldDatabases;
}

/** `Launches` for several windows, each of which says who it is. */
interface WindowLaunches {
  readonly arrivals: Listenable;
  takeLink(): Promise<string | null>;
  /**
   * `HostLaunches` fits this shape, but takes the name as optional. Here it is required: a window
   * gets null while its last file is unsettled, and `settleFile` does nothing under another name.
   */
  takeFile(window: string): Promise<PickedFile | null>;
  settleFile(window: string): Promise<void>;
}
