import { HostLaunches } from '../../device/launches/host_launches.ts';
import { HostReminders } from '../../device/reminders/host_reminders.ts';
import { newestZone } from '../../device/reminders/newest_zone.ts';
import { OpenWindows } from '../../device/windows/open_windows.ts';
import { serveWindow } from '../../device/windows/serve_window.ts';
import { SystemClock } from '../../src/base/time/clock.ts';
import { noAssistantAbilities } from '../../src/platform/assistant.ts';
import { noDeviceCalendars } from '../../src/platform/device_calendars.ts';
import { noOldDatabases } from '../../src/platform/old_databases.ts';
import { BrowserStore } from './browser_store.ts';
import { loadSqlite } from './databases/load_sqlite.ts';
import { OpfsPool } from './databases/opfs_pool.ts';
import { PoolDatabases } from './databases/pool_databases.ts';
import { BrowserFiles } from './device/browser_files.ts';
import { BrowserHttp } from './device/browser_http.ts';
import { BrowserPreferences } from './device/browser_preferences.ts';
import { findPushed, pageRinger, StoredReminders } from './device/browser_reminders.ts';
import { BrowserSecrets } from './device/browser_secrets.ts';
import { takeHanded } from './device/handed_files.ts';
import { Examples, examplesPlace, ownPlace } from './examples.ts';
import { listenForSight, pageSocket, tellNextPage } from './page_socket.ts';
import { TabData } from './tab_data.ts';

/** Stands for what a browser does not have, and nobody offers there. */
const missing = async () => {
  throw new Error('A browser does not have this');
};

const isDemo = name.endsWith(examplesPlace.store);
const place = isDemo ? examplesPlace : ownPlace;
// SQLite is loaded meanwhile.
const pool = new OpfsPool(place.folder, loadSqlite());
const clock = new SystemClock();
const store = new BrowserStore(place.store);
const preferences = new BrowserPreferences(store);
const files = new BrowserFiles(store);
const launches = new HostLaunches(clock);

const data = new TabData({
  clock,
  store,
  files: {
    open: () => pool.open(),
    close() {
      databases.closeForNow();
      pool.close();
    },
  },
  finish: () => windows.giveUp(),
});
const reminders = new HostReminders({
  clock,
  storage: new StoredReminders(store, data.id),
  ringer: pageRinger,
  zone: newestZone,
  findToldElsewhere: due => findPushed(store, due),
});
const databases: PoolDatabases = new PoolDatabases(pool, work => data.use(work), store);

/** Makes this tab the one that works on the data, and reads what another one may have changed until now. */
async function claim(isForced: boolean): Promise<boolean> {
  const isOurs = await data.claim(isForced);
  const [changes] = await Promise.all([preferences.load(), isOurs && reminders.begin()]);
  windows.tellAll(calls => calls.changePreferences(changes));
  if (isOurs) takeHanded(store, launches).catch(console.error);
  return isOurs;
}

/** Begun at once: the page is still being loaded, and asks for this first. */
let firstClaim: Promise<boolean> | null = claim(false);
const windows: OpenWindows = new OpenWindows(databases, clock, isForced => {
  const begun = isForced ? null : firstClaim;
  firstClaim = null;
  return begun ?? claim(isForced);
});
reminders.told.listen(() => windows.tellAll(calls => calls.changeTold(reminders.told.value)));

listenForSight(async isHidden => {
  data.hide(isHidden);
  if (isHidden) return;
  if (!windows.hasOwner) await windows.lookAgain();
  else if (!(await data.isOurs())) windows.startAnew();
  // Takes the files back: else a tab in a window beside this one could take them unnoticed.
  else await data.use(() => {});
});

const examples = new Examples(async ({ store: next }) => {
  await windows.end();
  data.rest();
  tellNextPage(next);
  windows.startAnew();
});
firstClaim
  .then(() => {
    if (!isDemo) return examples.removeLeft();
    // The browser may have cleared the examples, and nobody could leave an empty place.
    return Object.keys(preferences.all).length === 0 ? examples.close() : undefined;
  })
  .catch(console.error);

serveWindow(pageSocket, {
  ports: {
    preferences,
    databases,
    files,
    http: new BrowserHttp(),
    secrets: new BrowserSecrets(store),
    links: { open: missing },
    reminders,
    launches,
    deviceCalendars: noDeviceCalendars,
    oldDatabases: noOldDatabases,
  },
  isDemo,
  windows,
  memory: { rememberSize() {}, rememberCookies() {}, findSaveProblem: () => null },
  demoSession: examples,
  assistant: {
    start: missing,
    findAbilities: async () => noAssistantAbilities,
    prepare: async () => noAssistantAbilities,
  },
  tray: {
    abilities: async () => ({ icon: false, startsAtLogIn: null }),
    startAtLogIn: missing,
  },
  servers: { service: location.origin },
  system: { name: 'browser', version: '', processor: '' },
  abilities: { otherServers: false, ringsWhenClosed: false, ownAssistant: false, keepsData: false },
  openSignIns: () => ({ signIn: missing, giveUp() {} }),
});
