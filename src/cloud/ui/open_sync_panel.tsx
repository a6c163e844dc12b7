import type { Services } from '../../app_state/services.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { SyncPanel } from './sync_panel.tsx';

/** Opens the panel with what waits for the cloud: a sheet on phones, else beside the button. */
export function openSyncPanel(services: Services, anchor: Anchor): void {
  const panel = (onLeft: () => void) => (
    <ServicesContext value={services}>
      <SyncPanel onLeft={onLeft} />
    </ServicesContext>
  );
  void services.get(presenterKey).showAdaptiveFormSheet('云同步', close => panel(() => close(null)), {
    anchor,
    isTitleHidden: true,
    maxWidth: 400,
  });
}
