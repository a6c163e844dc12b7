import { type ChildProcess, spawn } from 'node:child_process';
import { accessSync, constants, mkdirSync, writeFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { basename, delimiter, join } from 'node:path';
import { pathToFileURL } from 'node:url';

const commands = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'microsoft-edge'];
const macApps = ['Google Chrome', 'Chromium', 'Microsoft Edge'];
const windowsPrograms = [
  'Google\\Chrome\\Application\\chrome.exe',
  'Microsoft\\Edge\\Application\\msedge.exe',
];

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
  { width, height }: WindowSize,
): ChildProcess {
  const profile = profileFolder(browser, dataFolder);
  mkdirSync(profile, { recursive: true, mode: 0o700 });
  // Other users see the options of a program, and with them would see the key in the address; a file they cannot read.
  const opener = join(profile, 'open.html');
  const script = `location.replace(${JSON.stringify(address)})`;
  writeFileSync(opener, `<!doctype html><title>Corvel日历</title><script>${script}</script>`, {
    mode: 0o600,
  });

  const values = [
    `--app=${pathToFileURL(opener).href}`,
    `--user-data-dir=${profile}`,
    `--window-size=${width},${height}`,
    '--no-first-run',
    '--no-default-browser-check',
    // Else a page that has a history could not close its own window.
    '--blink-settings=allowScriptsToCloseWindows=true',
  ];
  // Chromium starts for the superuser only without its sandbox.
  if (process.getuid?.() === 0) values.push('--no-sandbox');
  return spawn(browser, values, { detached: true, stdio: 'ignore' });
}

/** A browser from the Snap store sees no hidden folder of the user, only its own. */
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
