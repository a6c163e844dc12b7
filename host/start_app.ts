import type { ChildProcess } from 'node:child_process';
import { mkdirSync } from 'node:fs';
import { setTimeout as pause } from 'node:timers/promises';
import { SystemClock } from '../src/base/time/clock.ts';
import { AppHost } from './app_host.ts';
import { findBrowser, openAppWindow } from './browser.ts';
import { openHostPorts } from './host_ports.ts';
import { StartLock } from './start_lock.ts';
import type { StartOptions } from './start_options.ts';
import { StartRecord } from './start_record.ts';

export interface RunningApp {
  readonly address: string;
  stop(): Promise<void>;
}

/** Tells the user why there is no start, in one sentence. */
export class StartError extends Error {}

/**
 * Starts the app for a data folder. Where it runs already, that one is shown and the answer is null. `end` is called
 * when the user has closed all windows.
 */
export async function startApp(
  { dataFolder, port, hasWindow, isDemo }: StartOptions,
  frontFolder: string,
  say: (text: string) => void,
  end: () => void,
): Promise<RunningApp | null> {
  const lock = claimFolder(dataFolder);
  if (!lock) {
    const address = await addressOfRunning(dataFolder);
    say(`Corvel日历已经在运行 (already running): ${address}`);
    if (hasWindow) openWindow(dataFolder, address, new StartRecord(dataFolder), say);
    return null;
  }

  const record = new StartRecord(dataFolder);
  record.update({ address: null });
  const host = await AppHost.start({
    ports: await openHostPorts(dataFolder),
    clock: new SystemClock(),
    frontFolder,
    // With the address of the last time, the browser still has the page and what the user allowed it.
    port: port ?? record.number('port', 0),
    isDemo,
    rememberSize: (width, height) => record.update({ width, height }),
    allWindowsClosed: () => hasWindow && end(),
  });
  const { address } = host;
  record.update({ address, port: host.port });
  if (port && port !== host.port) {
    say(`端口 ${port} 已被占用，改用 ${host.port}。 (Port ${port} is taken, using ${host.port}.)`);
  }
  say(`Corvel日历: ${address}`);
  const browser = hasWindow ? openWindow(dataFolder, address, record, say) : null;
  return {
    address,
    async stop() {
      await host.stop();
      browser?.kill();
      lock.release();
    },
  };
}

function claimFolder(dataFolder: string): StartLock | null {
  try {
    mkdirSync(dataFolder, { recursive: true, mode: 0o700 });
    return StartLock.take(dataFolder);
  } catch {
    throw new StartError(
      `数据文件夹 ${dataFolder} 无法写入。 (The data folder ${dataFolder} cannot be written to.)`,
    );
  }
}

async function addressOfRunning(dataFolder: string): Promise<string> {
  for (let tries = 0; tries < 100; tries++) {
    const { address } = new StartRecord(dataFolder);
    if (address !== null) return address;
    // It is just starting.
    await pause(100);
  }
  throw new StartError(
    'Corvel日历已经在运行，但没有回应。 (Corvel日历 is running already, but does not answer.)',
  );
}

function openWindow(
  dataFolder: string,
  address: string,
  record: StartRecord,
  say: (text: string) => void,
): ChildProcess | null {
  const browser = findBrowser();
  if (!browser) {
    say(
      '没有找到 Chromium、Chrome 或 Edge；上面的地址可以在任何浏览器中打开。 (Found no Chromium, Chrome or Edge; the address above works in any browser.)',
    );
    return null;
  }
  const size = { width: record.number('width', 1280), height: record.number('height', 800) };
  const window = openAppWindow(browser, dataFolder, address, size);
  const apologize = () =>
    say(
      '浏览器窗口没有打开；上面的地址可以在任何浏览器中打开。 (The browser window did not open; the address above works in any browser.)',
    );
  window.on('error', apologize).on('exit', code => {
    if (code) apologize();
  });
  window.unref();
  return window;
}
