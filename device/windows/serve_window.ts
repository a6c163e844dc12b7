/*
 * Answers the calls of one window over its socket by passing them on to the host's ports, to the
 * `OpenWindows` that lend out the databases, and to requests and sign-ins that belong to this
 * connection alone. A window has to call `enter` first: that fixes its id, which database calls
 * and messages to other windows depend on, and gives it its role together with what it shows at
 * the start. When the socket closes, requests and sign-ins end and the window leaves, which frees
 * the role if it had it.
 */
import type { Assistant } from '../../src/platform/assistant.ts';
import type { BrowserSignIns } from '../../src/platform/browser_sign_ins.ts';
import type { DemoSession } from '../../src/platform/demo_session.ts';
import type { DeviceAbilities, OperatingSystem, ServerAddresses } from '../../src/platform/device.ts';
import type { HostCalls, WindowCalls } from '../../src/platform/remote/host_calls.ts';
import { Peer, type Socket } from '../../src/platform/remote/peer.ts';
import type { SqlErrorKind } from '../../src/platform/sqlite.ts';
import type { Tray } from '../../src/platform/tray.ts';
import type { DevicePorts } from '../device_ports.ts';
import type { OpenWindow, OpenWindows } from './open_windows.ts';
import { WindowRequests } from './window_requests.ts';

/** What this start keeps for the next one. */
export interface WindowMemory {
  rememberSize(width: number, height: number): void;
  rememberCookies(cookies: string): void;
  /** Why nothing can be saved at the moment; null when all is well. */
  findSaveProblem(): SqlErrorKind | null;
}

/** What the windows work on. */
export interface ShownFolder {
  readonly ports: DevicePorts;
  readonly isDemo: boolean;
}

/** The tray as all windows share it. Its presses go to the owner among the `OpenWindows`. */
export type WindowTray = Omit<Tray, 'listen' | 'answerQuit'>;

export interface WindowHost extends ShownFolder {
  readonly windows: OpenWindows;
  readonly memory: WindowMemory;
  readonly demoSession: DemoSession;
  readonly assistant: Assistant;
  readonly tray: WindowTray;
  readonly servers: ServerAddresses;
  readonly system: OperatingSystem;
  readonly abilities: DeviceAbilities;
  /** Opens the sign-ins of one window. */
  openSignIns(): BrowserSignIns;
}

/** Answers one window until its connection ends. */
export function serveWindow(socket: Socket, host: WindowHost): void {
  const { ports, windows, isDemo, memory, demoSession, assistant, tray, servers, system, abilities } = host;
  const { preferences, files, secrets, links, reminders, launches, deviceCalendars, oldDatabases } = ports;
  const requests = new WindowRequests(ports.http);
  const signIns = host.openSignIns();
  let entered: OpenWindow | null = null;
  const window = () => {
    if (!entered) throw new Error('The window has not entered');
    return entered;
  };
  // Asks for the role at each call, since it can go to another window between two of them; a guest
  // gets a `closed` error. Asking also marks the owner as at work, which prolongs its time during
  // a hand-over. A result that is kept would do neither.
  const databases = () => windows.databasesOf(window());

  const calls: HostCalls = {
    async enter(id, wasOwner, folder) {
      // Set before the wait, so that a socket closing meanwhile still leads to `leave`, which
      // queues up behind this entry. `peer` is declared further down, but is read only when a call
      // arrives.
      entered = { id, calls: peer.there };
      // The role is awaited first, and the fields after it are read only then. A window that asks
      // for another folder gets no answer at all: `windows.enter` does not settle for it.
      return {
        role: await windows.enter(entered, wasOwner, folder),
        folder: windows.folder,
        isDemo,
        saveProblem: memory.findSaveProblem(),
        servers,
        system,
        abilities,
        repairs: ports.databases.repairs.value,
        preferences: preferences.all,
        told: reminders.told.value,
        reminderCapacity: reminders.capacity,
        oldDatabases: oldDatabases.names,
      };
    },
    takeOver: () => windows.takeOver(window()),
    // The sender's id comes from this connection, not from the caller.
    sendToWindow: (to, message) => windows.send(to, message, window().id),
    rememberSize: async (width, height) => memory.rememberSize(width, height),
    rememberCookies: async cookies => memory.rememberCookies(cookies),

    openDemo: preferences => demoSession.open(preferences),
    closeDemo: () => demoSession.close(),

    async writePreferences(changes) {
      // Saved first, then told: a failed write reaches no window. The one that wrote hears of the
      // change as well.
      await preferences.write(changes);
      windows.tellAll(calls => calls.changePreferences(changes));
    },

    openDatabase: (...file) => databases().open(...file),
    closeDatabase: database => databases().close(database),
    // Removing, looking and vacuuming need no open database, yet go through `databases()`, so that
    // guests are refused.
    removeDatabase: name => databases().files.remove(name),
    databaseExists: name => databases().files.exists(name),
    vacuumDatabases: () => databases().files.vacuum(),
    beginTransaction: (database, transaction) => databases().begin(database, transaction),
    endTransaction: (transaction, isCommit) => databases().end(transaction, isCommit),
    // The number names a database or a transaction; `run` looks among the transactions first.
    runStatement: (number, sql, values) => databases().run(number, runner => runner.runTable(sql, values)),
    runStatements: (number, statements) => databases().run(number, runner => runner.runTables(statements)),

    readFile: (folder, path) => files.read(folder, path),
    writeFile: (folder, path, bytes) => files.write(folder, path, bytes),
    appendToFile: (folder, path, bytes) => files.append(folder, path, bytes),
    renameFile: (folder, from, to) => files.rename(folder, from, to),
    removeFile: (folder, path) => files.remove(folder, path),
    listFiles: (folder, path) => files.list(folder, path),

    // Pieces have to arrive before `sendRequest` with the same number, which joins them with the
    // last one.
    sendAhead: async (request, piece) => requests.receive(request, piece),
    sendRequest: (request, content) => requests.send(request, content),
    readResponse: request => requests.read(request),
    cancelRequest: async request => requests.cancel(request),

    readSecret: key => secrets.read(key),
    writeSecret: (key, value) => secrets.write(key, value),
    removeSecret: key => secrets.remove(key),

    openLink: address => links.open(address),
    signInWithBrowser: (address, name) => signIns.signIn(address, name),
    giveUpSignIns: async () => signIns.giveUp(),

    readReminderPlan: () => reminders.readPlan(),
    replaceReminderPlan: plan => reminders.replacePlan(plan),
    snoozeReminder: id => reminders.snooze(id),
    settleReminders: ids => reminders.settle(ids),
    findKnownReminders: ids => reminders.findKnown(ids),
    takeRinging: taken => reminders.takeRinging(taken),
    findReminderAbilities: () => reminders.abilities(),

    // A guest gets null, and the link is left for the owner.
    takeLink: async () => (windows.isOwner(window()) ? launches.takeLink() : null),
    takeFile: async () => (windows.isOwner(window()) ? launches.takeFile(window().id) : null),
    settleFile: () => launches.settleFile(window().id),

    startAssistant: () => assistant.start(),
    findAssistantAbilities: () => assistant.findAbilities(),
    prepareAssistant: () => assistant.prepare(),

    findTrayAbilities: () => tray.abilities(),
    startAtLogIn: isWanted => tray.startAtLogIn(isWanted),

    hasDeviceCalendars: () => deviceCalendars.areThere(),
    listDeviceCalendars: () => deviceCalendars.list(),
    readDeviceEvents: (...asked) => deviceCalendars.readEvents(...asked),
    readDeviceTimeZone: (...asked) => deviceCalendars.readTimeZone(...asked),
    writeDeviceEvents: (...steps) => deviceCalendars.write(...steps),

    readOldDatabase: name => oldDatabases.read(name),
    finishOldDatabase: (name, isKept) => oldDatabases.finish(name, isKept),
  };
  const peer = new Peer<WindowCalls>(socket, calls);
  // Runs for a break as well as for a window that is closed. One that never entered has no place
  // among the windows to give up.
  socket.addEventListener('close', () => {
    requests.cancelAll();
    signIns.giveUp();
    if (entered) void windows.leave(entered);
  });
}
