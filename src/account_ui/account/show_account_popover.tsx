import type { Services } from '../../app_state/services.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { AccountPopover } from './account_popover.tsx';

/** Shows the account in a popover, without leaving the page. */
export function showAccountPopover(services: Services, anchor: Anchor): void {
  void services
    .get(presenterKey)
    .showAdaptiveFormSheet('账号', close => <AccountPopover onLeft={() => close(null)} />, {
      anchor,
      isDimming: true,
      isTitleHidden: true,
      maxWidth: 320,
    });
}
