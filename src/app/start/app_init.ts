import { startDemo } from '../../account_ui/demo/start_demo.ts';
import type { DataStore } from '../../app_state/data_store.ts';
import type { StartFolder, StartTask } from '../../app_state/folder_start.ts';
import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import { startCalendarCore } from '../../calendar_core/start.ts';
import { startCalendarUi } from '../../calendar_ui/start.ts';
import { startEvents } from '../../events/start.ts';
import type { Device } from '../../platform/device.ts';
import { startTodos } from '../../todos/start.ts';
import { GuardedStart } from './guarded_start.ts';

/** In the order in which they build on each other. */
const folders: readonly StartFolder[] = [
  startCalendarCore,
  startEvents,
  startTodos,
  startCalendarUi,
  startDemo,
];

/** What the first page shows at most: the month of today and its neighbours' days beside it. */
const [daysBefore, daysAfter] = [37, 44];

/**
 * Starts everything that works on the user's data, stage by stage. A step that fails costs only itself. Gives the
 * labels of those that did. The home page is shown as soon as there is what it shows first; the rest is loaded when
 * that is drawn.
 */
export async function _appInit(
  device: Device,
  services: Services,
  showHome: () => Promise<void> = async () => {},
): Promise<readonly string[]> {
  const start = new GuardedStart(device.clock);
  const starts = folders.map(startFolder => startFolder(services));
  const stores = starts.flatMap(folder => folder.stores ?? []);
  for (const store of stores) device.windows.beforeHandOver(() => store.finishWrites());

  await start.inTurn(starts.flatMap(folder => folder.first ?? []));
  console.info(`初始化完成，当前时区: ${deviceTimeZone().name}`);

  console.info('[_appInit] 开始并行加载数据管理器...');
  const begun = device.clock.instant;
  const { today } = device.clock;
  await start.sideBySide(
    stores.map(store => readingAhead(store, today.addDays(-daysBefore), today.addDays(daysAfter))),
  );
  // The examples are laid when all is loaded; until then there would be an empty calendar.
  if (!device.isDemo) await showHome();
  await start.sideBySide(stores.filter(store => store.loadDays).map(loading));
  console.info(`[_appInit] 并行加载完成，耗时: ${device.clock.instant - begun}ms`);

  await start.inTurn(starts.flatMap(folder => folder.afterwards ?? []));
  console.info(`[_appInit] 数据加载总耗时: ${device.clock.instant - begun}ms`);

  return start.failed;
}

function loading(store: DataStore): StartTask {
  return { label: store.label, run: () => store.load() };
}

function readingAhead(store: DataStore, firstDay: DateTime, lastDay: DateTime): StartTask {
  if (!store.loadDays) return loading(store);
  // Where that fails, the first page waits for all of it, and the user hears of that failing.
  const run = () => store.loadDays?.(firstDay, lastDay).catch(() => store.load());
  return { label: store.label, run };
}
