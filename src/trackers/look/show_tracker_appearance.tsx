/*
 * Opens the appearance dialog and stores what was chosen for a known tracker.
 * `showTrackerAppearance` supplies the present look and a way to save it; `showAppearanceDialog`
 * knows nothing of trackers in store, so other callers can pass their own `onSave`.
 */
import type { Services } from '../../app_state/services.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { recordManagerKey } from '../data/record_manager.ts';
import { defaultIconCodePoint, type TrackerLook } from './tracker_look.ts';

/** Lets the user change icon and colour of an item. */
export async function showTrackerAppearance(services: Services, name: string): Promise<void> {
  const trackers = services.get(recordManagerKey);
  const { iconCodePoint, colorValue } = trackers.categoryByName(name);
  // A code point of 0 means no icon was set, so the default takes its place. The colour is passed
  // on unchanged, even if 0.
  const look = { iconCodePoint: iconCodePoint || defaultIconCodePoint, colorValue };
  await showAppearanceDialog(services, look, async chosen => {
    // The chosen look is copied onto the item that the manager passes in, not onto the one read
    // before the dialog. When the tracker is gone the user is warned, and as nothing is thrown the
    // dialog closes as after a save.
    const isThere = await trackers.changeKnownCategory(name, item => item.copyWith(chosen));
    if (!isThere) services.get(toastCenterKey).showWarningToast('这个追踪项目已被删除');
  });
}

/** Asks for icon and colour. `onSave` keeps them. */
export async function showAppearanceDialog(
  services: Services,
  look: TrackerLook,
  onSave: (look: TrackerLook) => Promise<void>,
): Promise<void> {
  // Loaded on demand, so the dialog with its icons is fetched only when someone opens it.
  const { TrackerAppearanceDialog } = await import('./tracker_appearance_dialog.tsx');
  await services
    .get(presenterKey)
    .showAdaptiveFormSheet(
      '外观设置',
      close => <TrackerAppearanceDialog look={look} onSave={onSave} onClose={() => close(null)} />,
      { maxWidth: 392 },
    );
}
