/*
 * Offers what can be done with one calendar account and runs what the user picks. The entries
 * carry functions as their values: those that accountActions supplies for this account, and
 * deletion, which is always supplied. The presenter returns the chosen function, which is then
 * called here.
 */
import CloudUploadOutlined from '@mui/icons-material/CloudUploadOutlined';
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import EditRounded from '@mui/icons-material/EditRounded';
import KeyRounded from '@mui/icons-material/KeyRounded';
import SyncRounded from '@mui/icons-material/SyncRounded';
import type { Services } from '../../../app_state/services.ts';
import { presenterKey } from '../../../ui_common/dialogs/presenter.ts';
import type { Anchor } from '../../../ui_common/menus/menu_place.ts';
import type { CalendarAccount } from '../calendar_account.ts';
import { calendarActionsKey, offeredActions } from '../calendar_actions.ts';
import { deleteCalendarAccount } from './delete_calendar_account.ts';

/** Shows the menu of an account that the user has linked. */
export async function showAccountMenu(
  services: Services,
  account: CalendarAccount,
  anchor: Anchor,
): Promise<void> {
  const { accountActions } = services.get(calendarActionsKey);
  // Without accountActions all four are undefined, and deletion is the only entry left with a
  // value.
  const { update, edit, reauthorize, showUnsent } = accountActions?.(account) ?? {};
  const entries = offeredActions([
    { value: update, label: '更新', icon: SyncRounded },
    { value: edit, label: '编辑', icon: EditRounded },
    { value: showUnsent, label: '未同步的更改', icon: CloudUploadOutlined },
    { value: reauthorize, label: '重新授权', icon: KeyRounded },
    {
      value: () => deleteCalendarAccount(services, account),
      label: '删除',
      icon: DeleteOutlineRounded,
      destructive: true,
    },
  ]);
  const chosen = await services
    .get(presenterKey)
    .showAnchoredMenu([{ entries }], anchor, { alignStart: true });
  // Nothing is called when the menu yields no choice. Awaiting the action passes its failure on to
  // the caller.
  await chosen?.();
}
