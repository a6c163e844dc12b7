import { openWindow } from '../host/testing/open_window.ts';
import type { Device } from '../src/platform/device.ts';
import { startApp } from '../tests/harness/app.ts';

export interface AppWindow extends AsyncDisposable {
  readonly device: Device;
}

/** A window without a page: its code runs here, the host in a process of its own, as it does for a user. */
export async function openAppWindow(): Promise<AppWindow> {
  const app = await startApp();
  return { device: await openWindow(app.url), [Symbol.asyncDispose]: app.stop };
}
