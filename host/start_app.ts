import { existsSync, readdirSync } from 'node:fs';
import { readFile, stat } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import type { Opened } from '../device/launches/host_launches.ts';
import type { Ringer } from '../device/reminders/host_reminders.ts';
import { SystemClock } from '../src/base/time/clock.ts';
import { AppHost } from './app_host.ts';
import { AppWindows } from './app_windows.ts';
import { OwnAssistant } from './assistant/own_assistant.ts';
import { DataFolder } from './data_folder.ts';
import { DemoFolder } from './demo_folder.ts';
import { errorCode } from './device/disk.ts';
import { DesktopNotices } from './reminders/desktop_notices.ts';
import { DesktopRinger } from './reminders/desktop_ringer.ts';
import { DesktopSounds } from './reminders/desktop_sounds.ts';
import { readServiceAddress, type ServiceAddress } from './service_address.ts';
import { StartError } from './start_error.ts';
import { isAppLink, type StartOptions } from './start_options.ts';
import { StartRecord } from './start_record.ts';
import { AppTray, noTray } from './tray/app_tray.ts';
import { LogInStart } from './tray/log_in_start.ts';
import { reachApp } from './web/hand_over.ts';

export interface RunningApp {
  readonly address: string;
  /** Whether the app still has something to do without a window, and the user has agreed to that. */
  readonly goesOnWithoutWindow: boolean;
  stop(): Promise<void>;
}

export interface AppPaths {
  /** The built front end. */
  readonly front: string;
  /** The tones of reminders. */
  readonly sounds: string;
  /** The script of the assistant's own service. */
  readonly assistant: string;
  /** The icon, drawn for the panels of Linux desktops. */
  readonly trayIcon: string;
  /** The script that builds and starts the app, wherever its newest version comes to lie. */
  readonly start: string;
}

type Say = (text: string) => void;

/**
 * Bytes of the largest calendar file that is opened: far more than a full calendar of many years. The running app has
 * no time for its user while it takes in a larger one.
 */
const largestFile = 50_000_000;

/**
 * Starts the app for a data folder. Where it runs already, that one is shown and the answer is null. `end` is called
 * when the user has closed all windows, or does not want the app to go on without them either.
 */
export async function startApp(
  { dataFolder, port, hasWindow, isDemo, isBackground, service, toOpen }: StartOptions,
  folders: AppPaths,
  say: Say,
  end: (isForGood: boolean) => void,
): Promise<RunningApp | null> {
  if (isDemo && !new StartRecord(dataFolder).isDemo && !isUnusedFolder(dataFolder)) {
    throw new StartError(
      `${dataFolder} 里有你自己的数据，示例需要一个新的文件夹。 (The examples need a folder of their own.)`,
    );
  }
  const opened = await Promise.all(toOpen.map(readOpened));
  let host: AppHost | null = null;
  const windows = new AppWindows(dataFolder, say);
  const show = (address: string) => {
    record.noteWaiting(false);
    windows.openMain(address, record.windowSize);
  };
  const soundFolders = [folders.sounds, join(dataFolder, 'files', 'support', 'Sounds')];
  const ringer: DesktopRinger = new DesktopRinger({
    notices: new DesktopNotices(),
    sounds: new DesktopSounds(soundFolders, () => ringer.isWindowHeard),
    hasWindow: () => host?.hasWindow === true,
    isWindowComing: () => !host && hasWindow && !isBackground,
    openWindow: hasWindow ? () => host && show(host.address) : null,
  });
  const claimed = await claimFolder(dataFolder, isDemo, ringer, { mayReplace: !isBackground, opened });
  if ('address' in claimed) {
    const { address, isShown } = claimed;
    const running = new StartRecord(dataFolder);
    const isSameBuild = running.build === folders.front;
    say(
      isSameBuild
        ? `Corvel日历已经在运行 (already running): ${address}`
        : 'Corvel日历的另一个版本还开着。请先关闭它，再启动一次。 (Another version is still open. Close it first, then start again.)',
    );
    if (service !== null && isOther(service, running.service)) {
      say('要更换服务地址，请先关闭它。 (Close it first to use another service.)');
    }
    // Files and links that were handed over need a window, whichever version has it.
    const needsWindow = !isShown && (isSameBuild || opened.length > 0);
    if (hasWindow && !isBackground && needsWindow) windows.openMain(address, running.windowSize);
    return null;
  }

  const { ports, record } = claimed;
  if (service !== null) {
    // The data of one account would go to a service that knows nothing of it.
    if (record.service && isOther(service, record.service) && ports.preferences.has('auth_user_info')) {
      await claimed.close();
      throw new StartError(
        `${dataFolder} 属于 ${record.service.address} 的账号，请先退出登录。 (Sign out there before you use another service.)`,
      );
    }
    record.note({ service });
  }
  const { address: trusted, fingerprint } = record.service ?? {};
  if (trusted && fingerprint) ports.http.trust(trusted, fingerprint);
  for (const one of opened) ports.launches.receive(one);
  const tray = new AppTray({
    pictures: { pixmaps: folders.trayIcon, picture: join(folders.front, 'icon_192.png') },
    logInStart: isDemo ? null : new LogInStart(dataFolder, folders.start),
    presses: {
      async openCalendar(place) {
        if (!host || (await host.windows.pressTray(place))) return;
        record.noteWaiting(false);
        windows.openSmallCalendar(host.address, { place, mainSize: record.windowSize });
      },
      openApp: () => host && show(host.address),
      async quit() {
        if (await host?.windows.mayQuit()) end(true);
      },
    },
  });
  const showIcon = () => tray.show(ports.preferences.getBool('enableTrayIcon') !== false);
  showIcon();
  ports.preferences.changes.listen(showIcon);
  const goesOnWithoutWindow = () => {
    const isWanted = ports.preferences.getBool('reminder.background') === true;
    return (isWanted || (isBackground && tray.startsAtLogIn)) && (ports.reminders.hasPlan || tray.hasIcon);
  };
  const demo = new DemoFolder(dataFolder, ports);
  // Only where there are accounts can the user sign out again.
  if (record.service) await demo.reopen();
  const assistant = new OwnAssistant(folders.assistant);
  host = await AppHost.start({
    folder: { ports, isDemo },
    demo,
    clock: new SystemClock(),
    frontFolder: folders.front,
    port: port ?? 0,
    memory: record,
    assistant,
    tray: hasWindow ? tray : noTray,
    allWindowsClosed: () => {
      assistant.stop();
      if (!hasWindow) return;
      if (isBackground && goesOnWithoutWindow()) record.noteWaiting(true);
      else end(false);
    },
  });
  const { address } = host;
  if (record.note({ address, build: folders.front })) {
    say(
      '磁盘已满或不能写入：一切都能看到，但什么都不能保存。 (The disk is full or cannot be written: nothing can be saved.)',
    );
  }
  if (port && port !== host.port) {
    say(`端口 ${port} 已被占用，改用 ${host.port}。 (Port ${port} is taken, using ${host.port}.)`);
  }
  say(`Corvel日历: ${address}`);
  if (isBackground) record.noteWaiting(true);
  else if (hasWindow) show(address);
  // Without a window, nobody would hear that nothing is saved any more, and the next start waits for this one to end.
  const watching = setInterval(() => {
    if (hasWindow && !host?.hasWindow && claimed.isLost) end(true);
  }, 3_000).unref();
  if (hasWindow) tray.openSoon(isBackground);
  // Whoever tries the app out finds everything ready. Where this fails, the first question tries again.
  if (isDemo && !record.service) assistant.prepare().catch(() => {});
  return {
    address,
    get goesOnWithoutWindow() {
      return goesOnWithoutWindow();
    },
    async stop() {
      clearInterval(watching);
      tray.show(false);
      await host?.stop();
      assistant.stop();
      await demo.close();
      await claimed.close();
      windows.close();
    },
  };
}

function isOther(text: string, service: ServiceAddress | null): boolean {
  return readServiceAddress(text)?.address !== service?.address;
}

/**
 * Reads a file that the user opens. It is read here, for its own user: the running app reads none that somebody names.
 */
async function readOpened(text: string): Promise<Opened> {
  if (isAppLink(text)) return text;
  // npm starts everything in the folder of the app, but the user names a file from where they are.
  const path = resolve(process.env.INIT_CWD ?? '', text);
  try {
    const { size } = await stat(path);
    if (size <= largestFile) return { path, bytes: await readFile(path) };
  } catch {
    throw new StartError(`ICS文件不存在或已失效。 (${path} cannot be read.)`);
  }
  throw new StartError(`${path} 超过 50 MB，无法打开。 (${path} is larger than 50 MB.)`);
}

/**
 * Whether nobody has used the folder yet. A start that was cut off in its first moments has left nothing but its own
 * notes.
 */
function isUnusedFolder(folder: string): boolean {
  return !existsSync(folder) || readdirSync(folder).every(name => name.startsWith('host.'));
}

interface FolderNeeds {
  readonly mayReplace: boolean;
  /** Files and links for the running app. */
  readonly opened: readonly Opened[];
}

interface RunningElsewhere {
  readonly address: string;
  /** Whether its window has what was opened. */
  readonly isShown: boolean;
}

/**
 * Takes the folder, or finds the running app where another start has it. One that only waits for reminders makes room:
 * it may be of an older version, whose pages are gone.
 */
async function claimFolder(
  dataFolder: string,
  isDemo: boolean,
  ringer: Ringer,
  { mayReplace, opened }: FolderNeeds,
): Promise<DataFolder | RunningElsewhere> {
  let ended = 0;
  for (let tries = 0; tries < 100; tries++) {
    const claimed = await openFolder(dataFolder, isDemo, ringer);
    if (claimed) return claimed;
    const { address, waitingProcess } = new StartRecord(dataFolder);
    const mayEnd = mayReplace && waitingProcess !== 0 && waitingProcess !== ended;
    if (mayEnd && endProcess(waitingProcess)) ended = waitingProcess;
    // Of several starts, one takes the place of the waiting process, and the others find that one.
    const isEnding = waitingProcess !== 0 && waitingProcess === ended;
    const answer = !isEnding && address !== null && (await reachApp(address, opened));
    if (answer) return { address, isShown: answer === 'shown' };
    // The other start is just beginning, or just ending.
    await pause(100);
  }
  throw new StartError(
    'Corvel日历已经在运行，但没有回应。请结束它，或重新启动电脑后再试。 (Corvel日历 is running already but does not answer.)',
  );
}

function endProcess(id: number): boolean {
  try {
    return process.kill(id, 'SIGTERM');
  } catch {
    return false;
  }
}

/** Opens the folder. Null while another start has it. */
async function openFolder(dataFolder: string, isDemo: boolean, ringer: Ringer): Promise<DataFolder | null> {
  try {
    return await DataFolder.claim(dataFolder, isDemo, ringer);
  } catch (error) {
    // Any other error is a fault of the installation, and says so itself.
    const code = errorCode(error);
    if (!/^(E[A-Z]+|SQLITE_\w+)$/.test(code)) throw error;
    throw new StartError(
      code === 'ENOSPC'
        ? `磁盘已满，无法创建 ${dataFolder}。 (The disk is full: ${dataFolder} cannot be made.)`
        : `数据文件夹 ${dataFolder} 无法读写。 (The data folder ${dataFolder} cannot be read and written.)`,
    );
  }
}
