import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import { changeEffectsKey, JoinedEffects } from '../../app_state/effects.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import { Services } from '../../app_state/services.ts';
import { AppSettings, appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { TabBarFactors, tabBarFactorsKey } from '../../app_state/tab_bar_factors.ts';
import { usageEventsKey } from '../../app_state/usage_events.ts';
import type { ValueNotifier } from '../../base/change/change_notifier.ts';
import { Ticker } from '../../base/time/ticker.ts';
import { noteManagerKey } from '../../notes/store/note_manager.ts';
import type { Device } from '../../platform/device.ts';
import { openLayersKey } from '../../ui_common/dialogs/open_layers.ts';
import { Presenter, presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { DragLayer, dragLayerKey } from '../../ui_common/drag/drag_layer.ts';
import { LoadingOverlay, loadingOverlayKey } from '../../ui_common/feedback/loading_overlay.ts';
import { TapFeedback, tapFeedbackKey } from '../../ui_common/feedback/tap_feedback.ts';
import { ToastCenter, toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { OpenedPages } from '../shell/opened_pages.ts';
import { tellAboutData } from './data_notices.ts';
import { writeFailureText } from './write_failure_text.ts';

/** What the page itself adds to the device. */
interface PageSide {
  readonly isVisible: ValueNotifier<boolean>;
  vibrate(milliseconds: number): void;
}

/** What even the first page needs. The managers of the user's data join in `_appInit`. */
export function createServices(device: Device, page: PageSide, pages: OpenedPages): Services {
  const { clock } = device;
  const settings = new AppSettings(device.preferences, clock);
  // A window that the user closes is hidden first, and may not live to save what was changed a moment ago.
  page.isVisible.listen(() => {
    if (page.isVisible.value) return;
    settings.saveAllSettings().catch(error => console.error('[AppSettings]', error));
    const editors = services.find(noteManagerKey)?.editors;
    editors?.flush().catch(error => console.error('[NoteManager]', error));
  });
  const toasts = new ToastCenter(clock, () => pages.top);
  const effects = new JoinedEffects();
  effects.join({ writeFailed: (_, { kind }) => toasts.showErrorToast(writeFailureText(kind)) });
  tellAboutData(device, toasts);
  const services = new Services()
    .provide(deviceKey, device)
    .provide(tickerKey, new Ticker(clock, page.isVisible))
    .provide(appSettingsKey, settings)
    .provide(pageOpenerKey, pages)
    .provide(changeEffectsKey, effects)
    .provide(usageEventsKey, { record() {} })
    .provide(tabBarFactorsKey, new TabBarFactors())
    .provide(openLayersKey, pages.layers)
    .provide(presenterKey, new Presenter(pages.layers))
    .provide(dragLayerKey, new DragLayer())
    .provide(loadingOverlayKey, new LoadingOverlay(pages.layers))
    .provide(toastCenterKey, toasts)
    .provide(tapFeedbackKey, new TapFeedback(clock, () => settings.hapticFeedbackEnabled, page.vibrate));
  return services;
}
