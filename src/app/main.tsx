import { connectDevice } from '../platform/browser/connect_device.tsx';

// Small, so that the host is asked while the browser still reads all the rest.
const connected = connectDevice();
// A phone's device takes longer to start than the views to run.
if (document.documentElement.dataset.device === 'browser') void import('./start/draw_window.tsx');
void import('./start/open_window.tsx').then(({ openWindow }) => openWindow(connected));
