import type { ReactNode } from 'react';
import { tickerKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { Cancel } from '../../base/time/clock.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';

/** The width of the dialog. The form itself is 360 wide. */
const dialogWidth = 392;

/**
 * Takes the last offer of 继续编辑 away. Once another form has brought the text back and saved it, it would be saved a
 * second time.
 */
let withdrawOffer: Cancel = () => {};

export interface FormDialog {
  readonly title: string;
  /** The state of the form. It outlives the dialog, which can be opened again as it was left. */
  readonly state: {
    readonly hasUnsavedText: boolean;
    readonly hasSaved?: boolean;
    catchUp?(): void;
    followToday?(): void;
  };
  readonly draw: (onSaved: () => void) => ReactNode;
}

/** Shows a form. Resolves when it is closed; true when something was saved. */
export async function showFormDialog(
  services: Services,
  dialog: FormDialog,
  anchor?: Anchor,
): Promise<boolean> {
  const { title, state, draw } = dialog;
  withdrawOffer();
  state.catchUp?.();
  state.followToday?.();
  const stopFollowing = services.get(tickerKey).days.listen(() => state.followToday?.());
  const isSaved = await services
    .get(presenterKey)
    .showAdaptiveFormSheet<true>(title, close => draw(() => close(true)), {
      anchor,
      isTitleHidden: true,
      growsDownwards: true,
      hasUnsavedText: () => state.hasUnsavedText,
      maxWidth: dialogWidth,
    });
  stopFollowing();
  if (isSaved) return true;
  if (state.hasUnsavedText) {
    withdrawOffer = services.get(toastCenterKey).showToast('还没有保存，内容已保留', {
      action: { label: '继续编辑', run: () => void showFormDialog(services, dialog, anchor) },
    });
  }
  return state.hasSaved === true;
}
