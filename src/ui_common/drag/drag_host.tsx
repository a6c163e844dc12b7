/*
 * Draws the card under the pointer and speaks the name of what is dragged together with what
 * letting go would do. Both come from the drag layer: changes of the thing or its drop render
 * anew, while the place of the card is written straight to its style.
 */
import { type ReactNode, useCallback, useRef } from 'react';
import { createPortal } from 'react-dom';
import texts from '../cards/spoken.module.css';
import { useHeardOverDialogs } from '../feedback/use_heard_over_dialogs.tsx';
import { useService } from '../state/services_context.tsx';
import { useNotifier } from '../state/use_notifier.tsx';
import styles from './drag_host.module.css';
import { type DragLayer, dragLayerKey } from './drag_layer.ts';
import { overPage } from './under_pointer.tsx';
import { useFingers } from './use_fingers.tsx';

/** Draws what is being dragged, and evens out what browsers make of fingers. Stands once, at the root of the app. */
export function DragHost() {
  useFingers();
  const layer = useService(dragLayerKey);
  const dragged = useNotifier(layer, () => layer.dragged);
  const region = useRef<HTMLDivElement>(null);
  useHeardOverDialogs(region);
  const drop = useNotifier(layer, () => layer.drop);
  return createPortal(
    <div ref={region} {...{ [overPage]: '' }}>
      {dragged && <Card layer={layer}>{dragged.card() as ReactNode}</Card>}
      <p role="status" className={`${texts.heard} ${styles.words}`}>
        {dragged && `${dragged.label}，${drop?.label ?? '不能放在这里'}`}
      </p>
    </div>,
    document.body,
  );
}

function Card({ layer, children }: { readonly layer: DragLayer; readonly children: ReactNode }) {
  // Kept the same between renders, because React would otherwise detach and attach the ref each
  // time.
  const follow = useCallback(
    (card: HTMLElement | null) => {
      if (!card) return;
      const { cardPlace } = layer;
      const place = () => {
        // A card gripped 20 px from its left edge, with the pointer at 200, gets a `left` of 180.
        const { left, top } = cardPlace.value;
        card.style.transform = `translate(${left}px, ${top}px)`;
      };
      // Places the card at once, as a pointer at rest brings no change.
      place();
      return cardPlace.listen(place);
    },
    [layer],
  );
  return (
    <div ref={follow} aria-hidden className={styles.card}>
      {children}
    </div>
  );
}
