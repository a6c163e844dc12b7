import { createRoot } from 'react-dom/client';
import { soundsKey } from '../app_state/sounds.ts';
import { ValueNotifier } from '../base/change/change_notifier.ts';
import { connectDevice } from '../platform/browser/connect_device.tsx';
import { PageSounds } from '../platform/browser/page_sounds.tsx';
import { PageTextMeasure } from '../ui_common/text_measure/page_text_measure.tsx';
import { textMeasureKey } from '../ui_common/text_measure/text_measure.ts';
import { OpenedPages } from './shell/opened_pages.ts';
import { keyedPages } from './shell/pages.tsx';
import { AppFrame } from './start/app_frame.tsx';
import { AppRoot } from './start/app_root.tsx';
import { createServices } from './start/app_services.ts';

void openWindow();

// A module that waits for another page's files would make these wait for itself.
async function openWindow(): Promise<void> {
  const device = await connectDevice();
  const isVisible = new ValueNotifier(!document.hidden);
  document.addEventListener('visibilitychange', () => {
    isVisible.value = !document.hidden;
  });
  const pages = new OpenedPages([...keyedPages.keys()]);
  const services = createServices(
    device,
    { isVisible, vibrate: length => navigator.vibrate?.(length) },
    pages,
  );
  services.provide(textMeasureKey, new PageTextMeasure()).provide(soundsKey, new PageSounds());

  const { pathname } = location;
  const content = pathname.startsWith('/gallery') ? (
    await import('./gallery/gallery.tsx').then(({ openGallery }) => openGallery(pathname, services))
  ) : (
    <AppRoot />
  );
  createRoot(document.getElementById('root') ?? document.body).render(
    <AppFrame services={services} pages={pages}>
      {content}
    </AppFrame>,
  );
}
