import { startAccountUi } from '../../account_ui/start.ts';
import { startAccounts } from '../../accounts/start.ts';
import { startAssistant } from '../../ai/start.ts';
import { appMomentsKey } from '../../app_state/app_moments.ts';
import { dataNoticesKey } from '../../app_state/data_notices.ts';
import type { DayStore } from '../../app_state/data_store.ts';
import type { FolderStart, StartFolder, StartTask } from '../../app_state/folder_start.ts';
import type { Services } from '../../app_state/services.ts';
import type { Clock } from '../../base/time/clock.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import { startCalendarCore } from '../../calendar_core/start.ts';
import { startCalendarUi } from '../../calendar_ui/start.ts';
import { startCloud } from '../../cloud/start.ts';
import { startCourses } from '../../courses/start.ts';
import { startCycle } from '../../cycle/start.ts';
import { startDemo } from '../../demo/start_demo.ts';
import { startEditing } from '../../editing/start.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { startEvents } from '../../events/start.ts';
import { startExchange } from '../../exchange/start.ts';
import { startGroups } from '../../groups/start.ts';
import { startHome } from '../../home/start.ts';
import { startNotes } from '../../notes/start.ts';
import type { Device } from '../../platform/device.ts';
import { startReminders } from '../../reminders/start.ts';
import { startSpecialDays } from '../../special_days/start.ts';
import { startTodos } from '../../todos/start.ts';
import { startTools } from '../../tools/start.ts';
import { startTrackers } from '../../trackers/start.ts';
import { startWeather } from '../../weather/start.ts';
import { startLegacyImport } from '../legacy_import/start.ts';
import { startRemoteConfig } from '../remote_config/start.ts';
import { startUpdates } from '../updates/start.ts';
import { GuardedStart } from './guarded_start.ts';

/** The folders in the order in which they build on each other. */
const folders: readonly StartFolder[] = [
  startCloud,
  startEvents,
  startReminders,
  startGroups,
  startNotes,
  startTrackers,
  startCycle,
  startCourses,
  startSpecialDays,
  startWeather,
  startTodos,
  startEditing,
  startCalendarUi,
  startTools,
  startExchange,
  startAccounts,
  startAssistant,
  startHome,
  startAccountUi,
  startDemo,
  startUpdates,
  startRemoteConfig,
  startLegacyImport,
];

/** What the start asks of its window. */
export interface StartedPage {
  showHome(): void;
  /** Resolves when the page is drawn and has nothing more urgent to do. */
  whenIdle(): Promise<void>;
  /** Fetches a file of the app with further tries, where it may get lost on its way. */
  fetchSurely?<T>(fetchFile: () => Promise<T>): Promise<T>;
}

const noPage: StartedPage = { showHome() {}, async whenIdle() {} };

/**
 * Starts everything that works on the user's data, stage by stage. A step that fails costs only itself; the result has
 * the labels of those that did. The home page is shown as soon as its first items are there. The rest is loaded when
 * that is drawn.
 */
export async function _appInit(
  device: Device,
  services: Services,
  page = noPage,
): Promise<readonly string[]> {
  const start = new GuardedStart(device.clock);
  const { first: readZone = [], ...core } = startCalendarCore(services);
  // Until the time zone is known, the clock may show another day.
  await start.inTurn(readZone);
  const starts: readonly FolderStart[] = [core, ...folders.map(startFolder => startFolder(services))];
  const stores = starts.flatMap(folder => folder.stores ?? []);
  const dayStores = starts.flatMap(folder => folder.dayStores ?? []);
  services.get(dataNoticesKey).addStores([...stores, ...dayStores]);
  const moments = services.get(appMomentsKey);
  for (const store of [...stores, ...dayStores]) {
    moments.join(store.label, { save: () => store.finishWrites() });
  }

  await start.inTurn(starts.flatMap(folder => folder.first ?? []));
  console.info(`初始化完成，当前时区: ${deviceTimeZone().name}`);

  console.info('[_appInit] 开始并行加载数据管理器...');
  const begun = device.clock.instant;
  const { today } = device.clock;
  const readDays = (days: Days) => dayStores.map(store => readingAhead(store, days));
  const isFull = device.preferences.getBool(isFullKey) === true;
  await start.sideBySide([
    ...readDays(isFull ? [today, today] : monthsFrom(today)),
    ...stores.map(store => ({ label: store.label, run: () => store.load() })),
  ]);
  if (isFull) {
    const agenda = services.get(agendaItemsKey);
    agenda.daysAhead = { first: today.epochDay, last: today.epochDay };
    void start.sideBySide(readDays(monthsFrom(today))).then(() => agenda.endReadingAhead());
  }
  // The examples are stored when all is loaded; until then there would be an empty calendar.
  if (!device.isDemo) page.showHome();
  await page.whenIdle();
  await start.sideBySide([
    ...starts.flatMap(folder => folder.later ?? []).map(task => fetchedAgain(device.clock, task, page)),
    ...dayStores.map(store => ({ label: store.label, run: () => store.whenLoaded() })),
  ]);
  await rememberFullness(device, dayStores);
  console.info(`[_appInit] 并行加载完成，耗时: ${device.clock.instant - begun}ms`);

  for (const task of moments.tasksAt('started')) {
    await page.whenIdle();
    await start.inTurn([task]);
  }
  console.info(`[_appInit] 数据加载总耗时: ${device.clock.instant - begun}ms`);

  if (start.hasNewerData) services.get(dataNoticesKey).tellOfNewerData();
  return start.failed;
}

const fetchPause = 60_000;

/**
 * A task that tries again. A file is lost when a phone changes its network: without further tries, its part of the app
 * would be missing until the next start.
 */
function fetchedAgain(clock: Clock, { label, run }: StartTask, page: StartedPage): StartTask {
  const runAgain = async () => {
    try {
      await run();
    } catch (error) {
      clock.after(fetchPause, () => void runAgain().catch(() => {}));
      throw error;
    }
  };
  return {
    label,
    async run() {
      try {
        await (page.fetchSurely?.(async () => run()) ?? run());
      } catch (error) {
        console.error(`[_appInit] ${label}`, error);
        await runAgain();
      }
    },
  };
}

type Days = readonly [firstDay: DateTime, lastDay: DateTime];

/**
 * All days that the first page can show: from the week in which the month began to the end of the next month, which
 * stands below it.
 */
function monthsFrom(today: DateTime): Days {
  return [today.with({ day: -5 }), today.with({ month: today.month + 2, day: 0 })];
}

/** More items than this take so long to read and place that today is drawn before the other days. */
const mostAtOnce = 5_000;
/** The preference that says whether there were so many items at the last start. */
const isFullKey = 'isFullCalendar';

async function rememberFullness({ preferences }: Device, stores: readonly DayStore[]): Promise<void> {
  const isFull = stores.some(({ itemCount = 0 }) => itemCount > mostAtOnce);
  if (isFull === preferences.has(isFullKey)) return;
  await preferences.write({ [isFullKey]: isFull || null }).catch(error => console.error('[_appInit]', error));
}

function readingAhead(store: DayStore, days: Days): StartTask {
  return {
    label: store.label,
    async run() {
      try {
        await store.loadDays(...days);
      } catch {
        // The first page needs this data, so all of it is loaded instead. If that fails, the user is told.
        await store.load();
      }
    },
  };
}
