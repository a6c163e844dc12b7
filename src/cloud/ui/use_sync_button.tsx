/*
 * Works out status, text and action for a sync button from the overview and the account. Without a
 * holder a press signs in; otherwise it opens the panel, also when the sign-in has expired.
 */
import { useContext } from 'react';
import { ChangeNotifier, type Listenable } from '../../base/change/change_notifier.ts';
import { useAccount } from '../../ui_common/account/use_account.tsx';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import type { SyncStatusGlobal } from '../unsent/overall_status.ts';
import { syncOverviewKey } from '../unsent/sync_overview.ts';

interface SyncButton {
  /** Null: nobody is signed in. */
  readonly status: SyncStatusGlobal | null;
  readonly text: string;
  readonly open: (anchor: Anchor) => void;
}

const texts: Readonly<Record<SyncStatusGlobal, string>> = {
  paused: '此设备云同步已暂停，点击查看设置',
  failed: '存在失败任务，点击查看',
  syncing: '正在同步',
  allSynced: '已开启的内容已同步，点击同步',
};
/**
 * Gives useNotifier something to listen to where there is no overview, so the hook is called on
 * each draw all the same.
 */
const nothing: Listenable = new ChangeNotifier();

/** What the buttons of the cloud show and do. Null without a service: then there are none. */
export function useSyncButton(): SyncButton | null {
  const services = useContext(ServicesContext);
  const overview = services.find(syncOverviewKey);
  const account = useAccount();
  const status = useNotifier(overview ?? nothing, () => overview?.status ?? null);
  if (!overview || !account) return null;
  if (!account.holder) {
    return { status: null, text: '未登录，登录后可同步云端数据', open: () => void account.signIn() };
  }
  // The status is passed on even when the sign-in has expired; only the text tells of that.
  return {
    status,
    text: account.isSignedIn && status ? texts[status] : '登录已过期，点击处理',
    // The panel's code is loaded on the first press, not together with the button.
    async open(anchor) {
      const { openSyncPanel } = await import('./open_sync_panel.tsx');
      openSyncPanel(services, anchor);
    },
  };
}
