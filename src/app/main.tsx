import { connectDevice } from '../platform/browser/connect_device.tsx';

// Small, so that the host is asked while the browser still reads all the rest.
const connected = connectDevice();
const { openWindow } = await import('./start/open_window.tsx');
await openWindow(connected);
