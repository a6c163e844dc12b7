import { changeEffectsKey } from '../app_state/effects.ts';
import { pageNoticesKey } from '../app_state/page_notices.ts';
import { soundsKey } from '../app_state/sounds.ts';
import { ValueNotifier } from '../base/change/change_notifier.ts';
import { connectDevice } from '../platform/browser/connect_device.tsx';
import { BrowserDeviceAuthenticator } from '../platform/browser/device_authenticator.tsx';
import { PageNotices } from '../platform/browser/page_notices.tsx';
import { PageSounds } from '../platform/browser/page_sounds.tsx';
import { IdentityCheck } from '../ui_common/identity/identity_check.ts';
import { identityProofKey } from '../ui_common/identity/identity_proof.ts';
import { OpenedPages } from './shell/opened_pages.ts';
import { AppRootState } from './start/app_root.ts';
import { createServices } from './start/app_services.ts';
import { UnsavedChanges } from './start/unsaved_changes.ts';

const drawn = openWindow();

async function openWindow(): Promise<void> {
  const device = await connectDevice();
  const isVisible = new ValueNotifier(!document.hidden);
  document.addEventListener('visibilitychange', () => {
    isVisible.value = !document.hidden;
  });
  const pages = new OpenedPages();
  const services = createServices(
    device,
    { isVisible, vibrate: length => navigator.vibrate?.(length) },
    pages,
  );
  const identity = new IdentityCheck({
    services,
    device: new BrowserDeviceAuthenticator(device.preferences),
    async showNotePasswordDialog(...question) {
      const { showNotePasswordDialog } = await import('../ui_common/identity/password_dialog.tsx');
      return showNotePasswordDialog(services, ...question);
    },
  });
  services
    .provide(soundsKey, new PageSounds())
    .provide(pageNoticesKey, new PageNotices())
    .provide(identityProofKey, identity);
  const unsaved = new UnsavedChanges(services.get(changeEffectsKey));
  window.addEventListener('beforeunload', event => {
    // Another window that has taken over has nothing to wait for.
    if (unsaved.isAny && device.windows.role === 'owner') event.preventDefault();
  });

  const isGallery = location.pathname.startsWith('/gallery');
  const root = isGallery ? null : new AppRootState(services, { reload: () => location.reload(), whenIdle });
  // They are there by now, but take a while to run. The device has been asked for the data before, and answers meanwhile.
  const { drawWindow } = await import('./start/draw_window.tsx');
  await drawWindow(services, pages, root);
}

async function whenIdle(): Promise<void> {
  await drawn;
  await new Promise(resolve => requestIdleCallback(resolve, { timeout: 1_000 }));
}
