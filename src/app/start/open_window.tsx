import { changeEffectsKey } from '../../app_state/effects.ts';
import { pageNoticesKey } from '../../app_state/page_notices.ts';
import type { Services } from '../../app_state/services.ts';
import { soundsKey } from '../../app_state/sounds.ts';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import { syncTriggersKey } from '../../cloud/live/sync_triggers.ts';
import { takeWidget } from '../../home/widgets/window/hand_over_widget.tsx';
import { BrowserDeviceAuthenticator } from '../../platform/browser/device_authenticator.tsx';
import { fetchSurely } from '../../platform/browser/fetch_surely.tsx';
import { PageNotices } from '../../platform/browser/page_notices.tsx';
import { PageSounds } from '../../platform/browser/page_sounds.tsx';
import { reloadPage } from '../../platform/browser/reload_page.tsx';
import { followKeyboard } from '../../platform/browser/screen_keyboard.tsx';
import type { Device } from '../../platform/device.ts';
import { readSmallCalendarAddress } from '../../platform/tray.ts';
import { readAddressToGoOn } from '../../platform/windows.ts';
import { pushServiceKey } from '../../reminders/push/push_service.ts';
import { IdentityCheck } from '../../ui_common/identity/identity_check.ts';
import { identityProofKey } from '../../ui_common/identity/identity_proof.ts';
import { ownWindows } from '../../ui_common/own_window/own_windows.tsx';
import { idleAfterFirstFrame } from '../../ui_common/state/first_frame.tsx';
import { mayQuit } from '../lifecycle/may_quit.tsx';
import { wouldLoseText } from '../lifecycle/would_lose_text.ts';
import { OpenedPages } from '../shell/opened_pages.ts';
import { moveToTray } from '../windows/place_window.tsx';
import { AppRootState } from './app_root.ts';
import { createServices } from './app_services.ts';
import { keepStoredData } from './stored_data.ts';
import { UnsavedChanges } from './unsaved_changes.ts';

export async function openWindow(connected: Promise<Device>): Promise<void> {
  const small = readSmallCalendarAddress(location.href);
  const { goesOn, address } = readAddressToGoOn(location.href);
  if (small) moveToTray(small.place);
  const device = await connected;
  // The icon was pressed once more before the first small calendar was there: one is enough.
  if (small && !goesOn && device.windows.role === 'guest') device.windows.close();
  const isVisible = new ValueNotifier(!document.hidden);
  followSight(isVisible);
  followKeyboard();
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
      const { showNotePasswordDialog } = await import('../../ui_common/identity/password_dialog.tsx');
      return showNotePasswordDialog(services, ...question);
    },
  });
  services
    .provide(soundsKey, new PageSounds())
    .provide(pageNoticesKey, new PageNotices())
    .provide(identityProofKey, identity);
  if (!device.abilities.ringsWhenClosed && 'serviceWorker' in navigator) {
    services.provide(pushServiceKey, async () => {
      const { PhonePushes } = await import('../../platform/browser/phone_pushes.tsx');
      return new PhonePushes();
    });
  }
  if (goesOn) window.addEventListener('click', () => void returnWidget(services), { capture: true });
  window.addEventListener('online', () => services.find(syncTriggersKey)?.online());
  keepStoredData(services, {
    asksUser: navigator.userAgent.includes('Firefox'),
    // Only Safari on iPhones knows this property.
    clearsAfterWeek: 'standalone' in navigator && navigator.standalone !== true,
    isKept: () => navigator.storage.persisted(),
    keep: () => navigator.storage.persist(),
  });
  const unsaved = new UnsavedChanges(services.get(changeEffectsKey));
  window.addEventListener('beforeunload', event => {
    // A window whose place another one has taken has nothing to wait for.
    const wouldLose = unsaved.isAny || wouldLoseText(services);
    if (wouldLose && device.windows.role === 'owner') event.preventDefault();
  });

  device.tray.answerQuit(() => mayQuit(device.windows, wouldLoseText(services)));

  const isGallery = location.pathname.startsWith('/gallery');
  const whenIdle = async () => {
    await drawn;
    await idleAfterFirstFrame();
  };
  history.replaceState(history.state, '', address);
  const root = isGallery
    ? null
    : new AppRootState(services, { goesOn, reload: reloadPage, whenIdle, fetchSurely });
  // The views take a while to run. The host was asked for the data before, and answers meanwhile.
  const drawn = fetchSurely(() => import('./draw_window.tsx')).then(({ drawWindow }) =>
    drawWindow(services, pages, root),
  );
  await drawn;
  // Tells `assets/public/first_moment.js`, which has more to fetch.
  dispatchEvent(new Event('drawn'));
}

/**
 * Opens the widget that the window before this one had open, which has closed with it. Called by a press, since
 * browsers open windows only then.
 */
async function returnWidget(services: Services): Promise<void> {
  const widget = takeWidget();
  if (!widget) return;
  try {
    const { openWidgetWindow } = await import('../../home/widgets/window/open_widget_window.tsx');
    await openWidgetWindow(services, ...widget);
  } catch (error) {
    console.error('[ReturnWidget]', error);
  }
}

/**
 * Keeps `isVisible` true while the app is seen. A small window of it, such as a widget, is seen also while the page is
 * not.
 */
function followSight(isVisible: ValueNotifier<boolean>): void {
  const look = () => {
    isVisible.value = !document.hidden || ownWindows.value.length > 0;
  };
  document.addEventListener('visibilitychange', look);
  ownWindows.listen(look);
}
