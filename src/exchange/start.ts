import { deviceKey } from '../app_state/device_services.ts';
import type { FolderStart } from '../app_state/folder_start.ts';
import type { Services } from '../app_state/services.ts';
import { accountDataKey } from '../cloud/session/sign_out/account_data.ts';
import { userManagerKey } from '../cloud/session/user_manager.ts';
import { itemSharerKey } from '../events/operations/item_sharer.ts';
import { ImportMemory, importMemoryKey } from './import/import_memory.ts';
import { EventSharer, eventSharerKey } from './share/event_sharer.ts';

/** Sharing is offered only with a service: without one there is nobody who could hand a share to friends. */
export function startExchange(services: Services): FolderStart {
  const memory = new ImportMemory(services.get(deviceKey).databases);
  services.provide(importMemoryKey, memory);
  services.find(accountDataKey)?.join('清理导入记录', {
    // No server waits for these notes.
    hasUnsent: () => false,
    rest: () => memory.rest(),
    takeIn: resting => memory.takeIn(resting),
    remove: () => memory.forgetAll(),
  });
  const users = services.find(userManagerKey);
  if (!users) return {};
  const sharer = new EventSharer(services, users);
  services.provide(itemSharerKey, sharer).provide(eventSharerKey, sharer);
  return {};
}
