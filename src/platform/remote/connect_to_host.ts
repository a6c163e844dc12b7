import { ChangeNotifier } from '../../base/change/change_notifier.ts';
import { allAbilities, type Device } from '../device.ts';
import type { Welcome } from './host_calls.ts';
import { type HostAddress, HostConnection } from './host_connection.ts';
import { RemoteDatabases } from './remote_databases.ts';
import { RemoteHttp } from './remote_http.ts';
import { RemotePreferences } from './remote_preferences.ts';
import { RemoteReminders } from './remote_reminders.ts';
import { RemoteTray } from './remote_tray.ts';
import { RemoteWindows, type WindowFrame } from './remote_windows.ts';

/** The ports that the page provides without the host. Only on a phone does it open links by itself. */
export type OwnPorts = Pick<
  Device,
  'userFiles' | 'clock' | 'timeZone' | 'clipboard' | 'positions' | 'microphone'
> &
  Partial<Pick<Device, 'links'>>;

/** Never resolves: the page ends before. */
const never = new Promise<never>(() => {});

export async function connectToHost(
  address: HostAddress,
  frame: WindowFrame,
  ownPorts: OwnPorts,
): Promise<Device> {
  let opening: Partial<Pick<Welcome, 'folder'>> &
    Pick<Welcome, 'isDemo' | 'saveProblem' | 'servers' | 'system' | 'abilities' | 'oldDatabases'> = {
    isDemo: false,
    saveProblem: null,
    servers: {},
    system: { name: '', version: '', processor: '' },
    abilities: allAbilities,
    oldDatabases: [],
  };
  const connection: HostConnection = new HostConnection(
    address,
    ownPorts.clock,
    {
      changeRole: async role => windows.changeRole(role),
      startAnew: async () => windows.startAnew(),
      finishWrites: () => windows.finishWrites(),
      answer: (message, from) => windows.answerMessage(message, from),
      changePreferences: async changes => preferences.change(changes),
      changeRepairs: async repairs => {
        databases.repairs.value = repairs;
      },
      changeTold: async told => {
        reminders.told.value = told;
      },
      tellArrival: async () => arrivals.notify(),
      trayPressed: async place => tray.press(place),
      mayQuit: () => tray.mayQuit(),
      upgradeDatabase: (database, from) => databases.upgrade(database, from),
    },
    async host => {
      const welcome = await host.enter(windows.id, windows.role === 'owner', opening.folder);
      opening = welcome;
      databases.repairs.value = welcome.repairs;
      reminders.capacity = welcome.reminderCapacity;
      reminders.told.value = welcome.told;
      preferences.replaceAll(welcome.preferences);
      windows.changeRole(welcome.role);
      // Links and files may have come during a break, when nobody could tell of them.
      arrivals.notify();
    },
  );
  const host = connection.calls();
  const windows = new RemoteWindows(host, frame, connection.isConnected);
  const preferences = new RemotePreferences(host);
  const databases = new RemoteDatabases(connection, windows.roleChanges);
  const reminders = new RemoteReminders(host);
  const arrivals = new ChangeNotifier();
  const tray = new RemoteTray(host, ownPorts.clock);
  await connection.open();
  return {
    ...ownPorts,
    isDemo: opening.isDemo,
    demoSession: {
      open: preferences => host.openDemo(preferences).then(() => never),
      close: () => host.closeDemo().then(() => never),
    },
    saveProblem: opening.saveProblem,
    servers: opening.servers,
    system: opening.system,
    abilities: opening.abilities,
    preferences,
    databases,
    windows,
    http: new RemoteHttp(connection),
    files: {
      read: host.readFile,
      write: host.writeFile,
      append: host.appendToFile,
      rename: host.renameFile,
      remove: host.removeFile,
      list: host.listFiles,
    },
    secrets: { read: host.readSecret, write: host.writeSecret, remove: host.removeSecret },
    links: ownPorts.links ?? { open: host.openLink },
    browserSignIns: {
      signIn: host.signInWithBrowser,
      // Nothing to do about a failure: without a connection, the host has given them up by itself.
      giveUp: () => void host.giveUpSignIns().catch(() => {}),
    },
    reminders,
    launches: {
      arrivals,
      takeLink: host.takeLink,
      takeFile: host.takeFile,
      settleFile: host.settleFile,
    },
    assistant: {
      start: host.startAssistant,
      findAbilities: host.findAssistantAbilities,
      prepare: host.prepareAssistant,
    },
    tray,
    deviceCalendars: {
      areThere: host.hasDeviceCalendars,
      list: host.listDeviceCalendars,
      readEvents: host.readDeviceEvents,
      readTimeZone: host.readDeviceTimeZone,
      write: host.writeDeviceEvents,
    },
    oldDatabases: {
      names: opening.oldDatabases,
      read: host.readOldDatabase,
      finish: host.finishOldDatabase,
    },
  };
}
