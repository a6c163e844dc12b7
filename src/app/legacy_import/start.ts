import { deviceKey } from '../../app_state/device_services.ts';
import type { FolderStart } from '../../app_state/folder_start.ts';
import type { Services } from '../../app_state/services.ts';

/**
 * Takes over the data of the earlier app. Hardly anybody has such files, and only for one start, so the code is fetched
 * then.
 */
export function startLegacyImport(services: Services): FolderStart {
  if (services.get(deviceKey).oldDatabases.names.length === 0) return {};
  const run = async () => (await import('./import_old_data.ts')).importOldData(services);
  return { first: [{ label: 'LegacyLocalDataImporter', run }] };
}
