import { useEffect } from 'react';
import { openLayersKey } from '../../ui_common/dialogs/open_layers.ts';
import type { OverviewPageState } from './overview_page.ts';

/** Keys of the page: Alt+E begins and ends the arranging of cards, Escape ends it. Ctrl+E belongs to the browser. */
export function useOverviewKeys(page: OverviewPageState): void {
  useEffect(() => {
    const press = (event: KeyboardEvent) => {
      const { board, props } = page;
      const isToggle = event.altKey && !event.ctrlKey && !event.metaKey && event.code === 'KeyE';
      const isEnd = event.key === 'Escape' && board.isEditing;
      // Escape also ends what an input method composes, and the moving of a card.
      if (!(isToggle || isEnd) || event.defaultPrevented || event.isComposing) return;
      if (props.services.get(openLayersKey).coversHome) return;
      event.preventDefault();
      board.setEditing(!board.isEditing);
    };
    window.addEventListener('keydown', press);
    return () => window.removeEventListener('keydown', press);
  }, [page]);
}
