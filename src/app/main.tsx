import { connectDevice } from '../platform/browser/connect_device.tsx';

// Small, so that the host is asked while the browser still reads all the rest.
const connected = connectDevice();
void import('./start/open_window.tsx').then(({ openWindow }) => openWindow(connected));
