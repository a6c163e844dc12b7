import { type ReactNode, useEffect, useRef } from 'react';
import { focusPlaceOf } from '../../ui_common/keyboard/keep_focus.tsx';
import { KeptPanel } from '../../ui_common/split/kept_panel.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useFetched } from '../../ui_common/state/use_fetched.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { fetchItemPanel } from './fetch_item_panel.tsx';
import styles from './item_pane.module.css';
import { type ItemPaneProps, ItemPaneState } from './item_pane.ts';
import { itemPanelsKey } from './item_panels.ts';

interface ItemPaneViewProps extends ItemPaneProps {
  readonly children: ReactNode;
}

/** A pane of the page in which opened items take the place of what stands there otherwise. */
export function ItemPane({ day, children }: ItemPaneViewProps) {
  const pane = useViewState(ItemPaneState, { day, panels: useService(itemPanelsKey) });
  const { item } = pane;
  const panel = useRef<HTMLDivElement>(null);
  const ItemPanel = useFetched(fetchItemPanel, true);

  useEffect(() => {
    if (!item) return;
    panel.current?.focus();
    return () => {
      // The focus was lost with the item, unless the user has put it elsewhere.
      const isLost = document.activeElement === document.body;
      if (isLost && item.anchor instanceof HTMLElement) focusPlaceOf(item.anchor);
    };
  }, [item]);

  return (
    <>
      <KeptPanel visible={!item}>
        <div className={styles.beneath}>{children}</div>
      </KeptPanel>
      {item && (
        // biome-ignore lint/a11y/noStaticElementInteractions: Escape does what the button in it does.
        <div
          ref={panel}
          tabIndex={-1}
          className={styles.item}
          onKeyDown={event => {
            if (event.key === 'Escape') pane.closeItem();
          }}
        >
          {ItemPanel && (
            <ItemPanel key={item.ref.id} item={item.ref} onClose={() => pane.closeItem()} hasBackButton />
          )}
        </div>
      )}
    </>
  );
}
