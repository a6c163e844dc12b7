import { useEffect, useLayoutEffect } from 'react';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { useService } from '../../ui_common/state/services_context.tsx';
import { fetchItemPanel } from './fetch_item_panel.tsx';
import { itemPanelsKey } from './item_panels.ts';

/** Opens items over whatever is open. The home page has one of it. */
export function ItemPanelHost() {
  const panels = useService(itemPanelsKey);
  const presenter = useService(presenterKey);
  useLayoutEffect(() => {
    panels.overPage = async (item, anchor) => {
      const ItemPanel = await fetchItemPanel();
      const title = item.kind === 'todo' ? '待办' : '日程';
      void presenter.showAdaptiveFormSheet<never>(
        title,
        close => <ItemPanel item={item} onClose={() => close(null)} />,
        { anchor, isTitleHidden: true, maxWidth: 320 },
      );
    };
  }, [panels, presenter]);
  // Fetched ahead, so that the first item opens without a wait.
  useEffect(() => {
    const waiting = requestIdleCallback(() => fetchItemPanel().catch(() => {}));
    return () => cancelIdleCallback(waiting);
  }, []);
  return null;
}
