import { spawn } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import { keepBuild } from './keep_build.ts';
import { type RunningApp, startApp } from './start_app.ts';
import { StartError } from './start_error.ts';
import { readStartOptions } from './start_options.ts';

const folders = {
  front: fileURLToPath(new URL('../front/', import.meta.url)),
  assistant: fileURLToPath(new URL('../service/main.js', import.meta.url)),
  sounds: fileURLToPath(new URL('../../../assets/sounds/reminder/', import.meta.url)),
  trayIcon: fileURLToPath(new URL('../../../assets/images/tray_icon.argb', import.meta.url)),
  start: fileURLToPath(new URL('../../../scripts/start.mjs', import.meta.url)),
};
const values = process.argv.slice(2);
// Done before anything takes its time: another start may have built a newer one.
keepBuild(fileURLToPath(new URL('..', import.meta.url)));
let app: RunningApp | null = null;
let isEnding = false;
let goesOn = false;
try {
  app = await startApp(readStartOptions(values), folders, console.log, isForGood => void closed(isForGood));
} catch (error) {
  if (!(error instanceof StartError)) throw error;
  console.error(error.message);
  process.exitCode = 1;
}
if (app) {
  // Asked a second time, the process ends at once.
  for (const signal of ['SIGINT', 'SIGHUP']) process.once(signal, end);
  // Several starts may ask for this one's place at a time.
  process.on('SIGTERM', end);
}

async function end(): Promise<void> {
  goesOn = false;
  if (isEnding) return;
  isEnding = true;
  await app?.stop();
  process.exit();
}

/**
 * Ends when the last window was closed, so that the terminal is free again. Where the user wants that, another process
 * goes on ringing.
 */
async function closed(isForGood: boolean): Promise<void> {
  // The app may be ending already, and has closed its last window by that.
  if (isEnding) return;
  isEnding = true;
  goesOn = !isForGood && app?.goesOnWithoutWindow === true;
  await app?.stop();
  if (goesOn) {
    const options = [fileURLToPath(import.meta.url), ...values, '--background'];
    spawn(process.execPath, options, { detached: true, stdio: 'ignore', windowsHide: true }).unref();
  }
  process.exit();
}
