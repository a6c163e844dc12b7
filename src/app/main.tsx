import '../platform/url_can_parse.ts';
import { connectDevice } from '../platform/browser/connect_device.tsx';
import { fetchSurely } from '../platform/browser/fetch_surely.tsx';

// This file is small, so that the host is asked while the browser still reads all the rest.
const connected = connectDevice();
// A phone's device takes longer to start than the views, which are therefore fetched at once.
if (document.documentElement.dataset.device === 'browser')
  void fetchSurely(() => import('./start/draw_window.tsx'));
void fetchSurely(() => import('./start/open_window.tsx')).then(({ openWindow }) => openWindow(connected));
