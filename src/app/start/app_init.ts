import { startDemo } from '../../account_ui/demo/start_demo.ts';
import type { DataStore } from '../../app_state/data_store.ts';
import type { StartFolder, StartTask } from '../../app_state/folder_start.ts';
import type { Services } from '../../app_state/services.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import { startCalendarCore } from '../../calendar_core/start.ts';
import { startEvents } from '../../events/start.ts';
import type { Device } from '../../platform/device.ts';
import { startTodos } from '../../todos/start.ts';
import { GuardedStart } from './guarded_start.ts';

/** In the order in which they build on each other. */
const folders: readonly StartFolder[] = [startCalendarCore, startEvents, startTodos, startDemo];

/**
 * Starts everything that works on the user's data, stage by stage. A step that fails costs only itself. Gives the
 * labels of those that did.
 */
export async function _appInit(device: Device, services: Services): Promise<readonly string[]> {
  const start = new GuardedStart(device.clock);
  const starts = folders.map(startFolder => startFolder(services));
  const baseStores = starts.flatMap(folder => folder.baseStores ?? []);
  const stores = starts.flatMap(folder => folder.stores ?? []);
  for (const store of [...baseStores, ...stores]) device.windows.beforeHandOver(() => store.finishWrites());

  await start.inTurn([...starts.flatMap(folder => folder.first ?? []), ...baseStores.map(loading)]);
  console.info(`初始化完成，当前时区: ${deviceTimeZone().name}`);

  console.info('[_appInit] 开始并行加载数据管理器...');
  const begun = device.clock.instant;
  await start.sideBySide(stores.map(loading));
  console.info(`[_appInit] 并行加载完成，耗时: ${device.clock.instant - begun}ms`);

  await start.inTurn(starts.flatMap(folder => folder.afterwards ?? []));
  console.info(`[_appInit] 数据加载总耗时: ${device.clock.instant - begun}ms`);

  return start.failed;
}

function loading(store: DataStore): StartTask {
  return { label: store.label, run: () => store.load() };
}
