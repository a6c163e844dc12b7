import { startDemo } from '../../account_ui/demo/start_demo.ts';
import type { DayStore } from '../../app_state/data_store.ts';
import type { StartFolder, StartTask } from '../../app_state/folder_start.ts';
import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import { startCalendarCore } from '../../calendar_core/start.ts';
import { startCalendarUi } from '../../calendar_ui/start.ts';
import { startEditing } from '../../editing/start.ts';
import { startEvents } from '../../events/start.ts';
import { startGroups } from '../../groups/start.ts';
import { startNotes } from '../../notes/start.ts';
import type { Device } from '../../platform/device.ts';
import { startReminders } from '../../reminders/start.ts';
import { startSpecialDays } from '../../special_days/start.ts';
import { startTodos } from '../../todos/start.ts';
import { startTools } from '../../tools/start.ts';
import { startTrackers } from '../../trackers/start.ts';
import { GuardedStart } from './guarded_start.ts';

/** In the order in which they build on each other. */
const folders: readonly StartFolder[] = [
  startCalendarCore,
  startEvents,
  startReminders,
  startGroups,
  startNotes,
  startTrackers,
  startSpecialDays,
  startTodos,
  startEditing,
  startCalendarUi,
  startTools,
  startDemo,
];

/** The window that is started. */
export interface StartedPage {
  showHome(): void;
  /** Resolves when it is drawn and has nothing more urgent to do. */
  whenIdle(): Promise<void>;
}

const noPage: StartedPage = { showHome() {}, async whenIdle() {} };

/**
 * Starts everything that works on the user's data, stage by stage. A step that fails costs only itself. Gives the
 * labels of those that did. The home page is shown as soon as there is what it shows first; the rest is loaded when
 * that is drawn.
 */
export async function _appInit(
  device: Device,
  services: Services,
  page = noPage,
): Promise<readonly string[]> {
  const start = new GuardedStart(device.clock);
  const starts = folders.map(startFolder => startFolder(services));
  const stores = starts.flatMap(folder => folder.stores ?? []);
  const dayStores = starts.flatMap(folder => folder.dayStores ?? []);
  for (const store of [...stores, ...dayStores]) device.windows.beforeHandOver(() => store.finishWrites());

  await start.inTurn(starts.flatMap(folder => folder.first ?? []));
  console.info(`初始化完成，当前时区: ${deviceTimeZone().name}`);

  console.info('[_appInit] 开始并行加载数据管理器...');
  const begun = device.clock.instant;
  const { today } = device.clock;
  await start.sideBySide([
    ...dayStores.map(store => readingAhead(store, today)),
    ...stores.map(store => ({ label: store.label, run: () => store.load() })),
  ]);
  // The examples are laid when all is loaded; until then there would be an empty calendar.
  if (!device.isDemo) page.showHome();
  await page.whenIdle();
  await start.sideBySide(dayStores.map(store => ({ label: store.label, run: () => store.whenLoaded() })));
  console.info(`[_appInit] 并行加载完成，耗时: ${device.clock.instant - begun}ms`);

  for (const task of starts.flatMap(folder => folder.afterwards ?? [])) {
    await page.whenIdle();
    await start.inTurn([task]);
  }
  console.info(`[_appInit] 数据加载总耗时: ${device.clock.instant - begun}ms`);

  return start.failed;
}

function readingAhead(store: DayStore, today: DateTime): StartTask {
  return {
    label: store.label,
    async run() {
      try {
        // What the first page shows at most: the week in which the month began, and the next month below it.
        await store.loadDays(today.with({ day: -5 }), today.with({ month: today.month + 2, day: 0 }));
      } catch {
        // The first page waits for all of it, and the user hears of that failing.
        await store.load();
      }
    },
  };
}
