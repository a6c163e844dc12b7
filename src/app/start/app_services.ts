/*
 * Wires up the services that exist before any of the user's data is read, and puts them under
 * their keys. One set of objects is shared throughout: the clock of the device, the visibility of
 * the page, the layers of the opened pages and the joined effects. Failed writes travel from
 * whoever reports them through the effects to a toast. The order matters, because parts that take
 * the whole collection may rely only on what has been provided before them.
 */
import { AppMoments, appMomentsKey } from '../../app_state/app_moments.ts';
import { dataNoticesKey } from '../../app_state/data_notices.ts';
import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import { changeEffectsKey, JoinedEffects } from '../../app_state/effects.ts';
import { type LaunchTargets, launchTargetsKey } from '../../app_state/launch_targets.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import { Services } from '../../app_state/services.ts';
import { AppSettings, appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { TabBarFactors, tabBarFactorsKey } from '../../app_state/tab_bar_factors.ts';
import { usageEventsKey } from '../../app_state/usage_events.ts';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import { Ticker } from '../../base/time/ticker.ts';
import type { Device } from '../../platform/device.ts';
import { openLayersKey } from '../../ui_common/dialogs/open_layers.ts';
import { Presenter, presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { DragLayer, dragLayerKey } from '../../ui_common/drag/drag_layer.ts';
import { LoadingOverlay, loadingOverlayKey } from '../../ui_common/feedback/loading_overlay.ts';
import { TapFeedback, tapFeedbackKey } from '../../ui_common/feedback/tap_feedback.ts';
import { ToastCenter, toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { writeFailureText } from '../../ui_common/feedback/write_failure_text.ts';
import { SearchedPages, searchedPagesKey } from '../../ui_common/pages/searched_page.ts';
import { followWindow } from '../lifecycle/follow_window.ts';
import type { OpenedPages } from '../shell/opened_pages.ts';
import { sayChanges } from '../spoken/say_changes.ts';
import { startStatistics } from '../usage/start.ts';
import { DataNoticeToasts } from './data_notices.ts';

/** The parts of the device that only the page has. */
interface PageSide {
  readonly isVisible: ValueNotifier<boolean>;
  /**
   * Handed on below as a bare function, so an implementation cannot rely on `this` being the page.
   */
  vibrate(milliseconds: number): void;
}

/** Creates the services that even the first page needs. The managers of the user's data join in `_appInit`. */
export function createServices(device: Device, page: PageSide, pages: OpenedPages): Services {
  const { clock } = device;
  // Made empty and filled later: the settings need it at once, while the toasts that answer a
  // failed write are created further down. Both hold the same object, so what joins afterwards
  // also serves the settings.
  const effects = new JoinedEffects();
  const settings = new AppSettings(device.preferences, clock, effects);
  const ticker = new Ticker(clock, page.isVisible);
  const moments = new AppMoments();
  // Lets the settings be saved together with the stores, which join the same moments in
  // `_appInit`.
  moments.join('AppSettings', { save: () => settings.saveAllSettings() });
  followWindow(moments, { clock, windows: device.windows, isVisible: page.isVisible, ticker });
  // The top page is asked for through a function, since it changes as pages open and close; a
  // value taken here would stay that of the start.
  const toasts = new ToastCenter(clock, () => pages.top);
  effects.join({ writeFailed: (_, { kind }) => toasts.showErrorToast(writeFailureText(kind)) });
  // Presenter, loading overlay and `openLayersKey` get the same `pages.layers`, so a layer opened
  // through one is known to the others. The haptic setting is passed as a function too, so that a
  // change by the user counts without a restart.
  const services = new Services()
    .provide(deviceKey, device)
    .provide(tickerKey, ticker)
    .provide(appMomentsKey, moments)
    .provide(appSettingsKey, settings)
    .provide(pageOpenerKey, pages)
    .provide(launchTargetsKey, new ValueNotifier<LaunchTargets | null>(null))
    .provide(changeEffectsKey, effects)
    .provide(dataNoticesKey, new DataNoticeToasts(device, toasts))
    .provide(tabBarFactorsKey, new TabBarFactors())
    .provide(openLayersKey, pages.layers)
    .provide(searchedPagesKey, new SearchedPages())
    .provide(presenterKey, new Presenter(pages.layers))
    .provide(dragLayerKey, new DragLayer())
    .provide(loadingOverlayKey, new LoadingOverlay(pages.layers))
    .provide(toastCenterKey, toasts)
    .provide(tapFeedbackKey, new TapFeedback(clock, () => settings.hapticFeedbackEnabled, page.vibrate));
  // Both this and the statistics receive the services themselves, so they come after the chain.
  // `usageEventsKey` is provided last, and neither can find it while being set up.
  sayChanges(services);
  return services.provide(usageEventsKey, startStatistics(services));
}
