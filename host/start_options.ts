import { homedir } from 'node:os';
import { join, resolve } from 'node:path';
import { parseArgs } from 'node:util';

export interface StartOptions {
  readonly dataFolder: string;
  /** Null when the user leaves it to the app. */
  readonly port: number | null;
  readonly hasWindow: boolean;
  readonly isDemo: boolean;
}

export const usage = `npm start -- [--data DIR] [--port N] [--no-window] [--demo]

  --data DIR    另一个数据文件夹 (another data folder)
  --port N      固定端口 (a fixed port)
  --no-window   不打开窗口 (open no window)
  --demo        用示例数据试用 (try it with examples, in a data folder of its own)`;

/** Fails for an option that does not exist or has no sensible value. */
export function readStartOptions(values: readonly string[]): StartOptions {
  const { values: given } = parseArgs({
    args: [...values],
    options: {
      data: { type: 'string' },
      port: { type: 'string' },
      'no-window': { type: 'boolean', default: false },
      demo: { type: 'boolean', default: false },
    },
  });
  const port = given.port === undefined ? null : Number(given.port);
  if (port !== null && !(Number.isInteger(port) && port >= 0 && port < 65_536)) {
    throw new RangeError(`--port ${given.port}`);
  }
  return {
    dataFolder: resolve(given.data ?? defaultDataFolder(given.demo)),
    port,
    hasWindow: !given['no-window'],
    isDemo: given.demo,
  };
}

/** Where programs of this user keep their data on this system. */
function defaultDataFolder(isDemo: boolean): string {
  const { LOCALAPPDATA, XDG_DATA_HOME } = process.env;
  const places: Partial<Record<NodeJS.Platform, string>> = {
    win32: LOCALAPPDATA || join(homedir(), 'AppData', 'Local'),
    darwin: join(homedir(), 'Library', 'Application Support'),
  };
  const place = places[process.platform] ?? (XDG_DATA_HOME || join(homedir(), '.local', 'share'));
  return join(place, isDemo ? 'corvel-calendar-demo' : 'corvel-calendar');
}
