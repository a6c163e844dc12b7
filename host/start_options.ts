import { homedir } from 'node:os';
import { join, resolve } from 'node:path';
import { parseArgs } from 'node:util';
import { readServiceAddress } from './service_address.ts';
import { StartError } from './start_error.ts';

export interface StartOptions {
  readonly dataFolder: string;
  /** Null when the user leaves it to the app. */
  readonly port: number | null;
  readonly hasWindow: boolean;
  readonly isDemo: boolean;
  /** Whether the app only rings until somebody opens a window. */
  readonly isBackground: boolean;
  /** The address of the service for accounts. Null: the one that the data folder has, if any. */
  readonly service: string | null;
  /** Links into the app, and paths of calendar files. */
  readonly toOpen: readonly string[];
}

const usage = `node scripts/start.mjs [--data DIR] [--port N] [--no-window] [--demo] [--service URL] [LINK] [FILE]

  --data DIR    使用另一个数据文件夹 (another data folder)
  --port N      使用固定端口 (a fixed port)
  --no-window   不打开窗口 (no window)
  --demo        用示例数据试用 (examples to try it with, in a data folder of their own)
  --service URL 使用这个账号服务，并记住它 (a service for accounts, kept for later; "http:" only on this machine)
  LINK          打开其中一页 (a page to open, such as "cvcalendar://message?type=todo")
  FILE          导入日历文件 (a calendar file to import, such as plan.ics)`;

export function isAppLink(text: string): boolean {
  return /^cvcal(endar)?:/i.test(text);
}

export function readStartOptions(args: string[]): StartOptions {
  const { values, positionals } = parse(args);
  const { data, port, service, demo: isDemo, 'no-window': hasNoWindow, background: isBackground } = values;
  const isPort = port === undefined || (/^\d+$/.test(port) && Number(port) < 65_536);
  const canOpen = positionals.every(text => isAppLink(text) || /\.ics$/i.test(text));
  const isService = service === undefined || readServiceAddress(service) !== null;
  if (!isPort || !canOpen || !isService) throw new StartError(usage);
  return {
    dataFolder: resolve(data ?? defaultDataFolder(isDemo)),
    port: port === undefined ? null : Number(port),
    hasWindow: !hasNoWindow,
    isDemo,
    isBackground,
    service: service ?? null,
    // The start that goes on ringing has the arguments of the one before, which has opened all that.
    toOpen: isBackground ? [] : positionals,
  };
}

function parse(args: string[]) {
  try {
    return parseArgs({
      args,
      allowPositionals: true,
      options: {
        data: { type: 'string' },
        port: { type: 'string' },
        'no-window': { type: 'boolean', default: false },
        demo: { type: 'boolean', default: false },
        service: { type: 'string' },
        background: { type: 'boolean', default: false },
      },
    });
  } catch {
    throw new StartError(usage);
  }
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
