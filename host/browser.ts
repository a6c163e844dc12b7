import { type ChildProcess, spawn } from 'node:child_process';
import {
  accessSync,
  constants,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { basename, delimiter, join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { closeToOthers, privateFile, privateFolder } from './device/disk.ts';
import { openInSystem } from './device/system_links.ts';

const commands = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'microsoft-edge'];
const macApps = ['Google Chrome', 'Chromium', 'Microsoft Edge'];
const windowsPrograms = [
  'Google\\Chrome\\Application\\chrome.exe',
  'Microsoft\\Edge\\Application\\msedge.exe',
];

const snapFirefox = '/snap/bin/firefox';

/** The browser named by CHROMIUM_PATH, else the first Chromium, Chrome or Edge on this machine. */
export function findBrowser(): string | undefined {
  const { CHROMIUM_PATH, PATH = '', ProgramFiles, LOCALAPPDATA } = process.env;
  if (CHROMIUM_PATH) return CHROMIUM_PATH;
  const places: Partial<Record<NodeJS.Platform, string[]>> = {
    darwin: ['/', homedir()].flatMap(folder =>
      macApps.map(name => join(folder, `Applications/${name}.app/Contents/MacOS/${name}`)),
    ),
    win32: [ProgramFiles, process.env['ProgramFiles(x86)'], LOCALAPPDATA].flatMap(folder =>
      folder ? windowsPrograms.map(program => join(folder, program)) : [],
    ),
  };
  const onPath = commands.flatMap(command => PATH.split(delimiter).map(folder => join(folder, command)));
  return [...onPath, ...(places[process.platform] ?? [])].find(isProgram);
}

export interface WindowSize {
  readonly width: number;
  readonly height: number;
}

/** Opens the address in a window without tabs and bars, in a profile of its own beside the data. */
export function openAppWindow(
  browser: string,
  dataFolder: string,
  address: string,
  size: WindowSize,
): ChildProcess {
  const profile = whereThereIsRoom(profileFolder(browser, dataFolder), folder => {
    writeOpener(folder, address, size);
    carryPermissions(folder, address);
    removeCodeCache(folder);
  });
  const values = [
    `--app=${pathToFileURL(openerIn(profile)).href}`,
    `--user-data-dir=${profile}`,
    '--no-first-run',
    '--no-default-browser-check',
    // Else a page that has a history could not close its own window.
    '--blink-settings=allowScriptsToCloseWindows=true',
    // The small calendar opens after a press on the icon in the tray, and not in the page.
    '--disable-popup-blocking',
    // Else a minimised app, which draws its small windows as well, would look at the clock once a minute.
    '--disable-background-timer-throttling',
    // A reminder may be due before the user has pressed anything.
    '--autoplay-policy=no-user-gesture-required',
  ];
  // Chromium starts for the superuser only without its sandbox.
  if (process.getuid?.() === 0) values.push('--no-sandbox');
  return spawn(browser, values, { detached: true, stdio: 'ignore' });
}

/** Opens the app as one page among others, in the browser that the user has chosen. */
export function openInUsualBrowser(dataFolder: string, address: string, size: WindowSize): ChildProcess {
  // What a browser from the Snap store can read, all others can, too.
  const wanted = profileFolder(existsSync(snapFirefox) ? snapFirefox : '', dataFolder);
  const folder = whereThereIsRoom(wanted, folder => writeOpener(folder, address, size));
  return openInSystem(pathToFileURL(openerIn(folder)).href);
}

/**
 * Lets what Chromium knows of the last start count for this one. Each start has an address of its own, and Chromium
 * remembers by address what the user has allowed: the microphone, notices; and by its name alone, how large the page
 * was made. One that is running knows this start already.
 */
function carryPermissions(profile: string, address: string): void {
  const path = join(profile, 'Default', 'Preferences');
  if (!existsSync(path)) return;
  const known = readFileSync(path, 'utf8');
  const { origin, hostname } = new URL(address);
  const carried = known
    .replaceAll(/http:\/\/\w+\.calendar\.localhost(:\d+)?/g, origin)
    .replaceAll(/"\w+\.calendar\.localhost"/g, `"${hostname}"`);
  if (carried !== known) writeFileSync(path, carried);
}

/** Removes compiled scripts. They are kept by address as well, and so never used again. */
function removeCodeCache(profile: string): void {
  try {
    rmSync(join(profile, 'Default', 'Code Cache'), { recursive: true, force: true });
  } catch {
    // An open window uses it.
  }
}

/** Writes into the wanted folder, or into a temporary one: the disk of the data may be full. Gives the folder. */
function whereThereIsRoom(wanted: string, write: (folder: string) => void): string {
  try {
    write(wanted);
    return wanted;
  } catch {
    const folder = mkdtempSync(join(tmpdir(), 'corvel-calendar-'));
    write(folder);
    return folder;
  }
}

function openerIn(profile: string): string {
  return join(profile, 'open.html');
}

/**
 * Writes a page that leads to the address. Other users see the options of a program, and with them would see the key in
 * the address; this file they cannot read.
 */
function writeOpener(profile: string, address: string, size: WindowSize): void {
  mkdirSync(profile, { recursive: true, mode: privateFolder });
  closeToOthers(profile, privateFolder);
  // As an option of the browser, the size would count for all later windows, too.
  const script = `resizeTo(${size.width}, ${size.height});location.replace(${JSON.stringify(address)})`;
  const page = `<!doctype html><title>Corvel日历</title><script>${script}</script>`;
  writeFileSync(openerIn(profile), page, { mode: privateFile });
}

/** The folder for what a browser keeps. One from the Snap store sees no hidden folder of the user, only its own. */
function profileFolder(browser: string, dataFolder: string): string {
  return browser.startsWith('/snap/')
    ? join(homedir(), 'snap', basename(browser), 'common', basename(dataFolder))
    : join(dataFolder, 'window');
}

function isProgram(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}
