import { deviceKey } from '../app_state/device_services.ts';
import type { FolderStart } from '../app_state/folder_start.ts';
import type { Services } from '../app_state/services.ts';
import { userManagerKey } from '../cloud/session/user_manager.ts';
import { itemSharerKey } from '../events/operations/item_sharer.ts';
import { ImportMemory, importMemoryKey } from './import/import_memory.ts';
import { EventSharer, eventSharerKey } from './share/event_sharer.ts';

/** Without a service there is nobody who could hand a share to friends. */
export function startExchange(services: Services): FolderStart {
  services.provide(importMemoryKey, new ImportMemory(services.get(deviceKey).databases));
  const users = services.find(userManagerKey);
  if (!users) return {};
  const sharer = new EventSharer(services, users);
  services.provide(itemSharerKey, sharer).provide(eventSharerKey, sharer);
  return {};
}
