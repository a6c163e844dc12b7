import DragIndicatorRounded from '@mui/icons-material/DragIndicatorRounded';
import {
  type ReactNode,
  type Ref,
  useContext,
  useEffect,
  useEffectEvent,
  useImperativeHandle,
  useMemo,
  useRef,
  useState,
} from 'react';
import { createPortal } from 'react-dom';
import { appMomentsKey } from '../../../app_state/app_moments.ts';
import { deviceKey, tickerKey } from '../../../app_state/device_services.ts';
import { Services } from '../../../app_state/services.ts';
import type { Point } from '../../../ui_common/menus/menu_place.ts';
import { glideScroll } from '../../../ui_common/scroll/glide_scroll.tsx';
import { ServicesContext, useService } from '../../../ui_common/state/services_context.tsx';
import {
  type CardGridMetrics,
  type CardPlace,
  type FoldGap,
  type GridCard,
  layoutCardGrid,
  layoutCardRows,
} from './layout_card_grid.ts';
import styles from './reorderable_card_grid.module.css';
import { RestingTicker } from './resting_ticker.ts';
import { useCardDrag, viewAround } from './use_card_drag.tsx';
import { useCardSizes } from './use_card_sizes.tsx';
import { useCardsInSight } from './use_cards_in_sight.tsx';

export interface CardLook {
  /** Whether this is the copy that follows the pointer while the card is being dragged. */
  readonly isCopy: boolean;
  /** Whether cards are being arranged. The card then shows what can be done with it, and answers to nothing else. */
  readonly isEditing: boolean;
}

export interface CardGridHandle {
  /** Scrolls to a card, also to one that was added a moment ago. */
  scrollToCard(id: string): void;
  /** Puts the card that is being dragged back in its place. */
  cancelDrag(): void;
}

interface ReorderableCardGridProps<Card extends GridCard> {
  readonly items: readonly Card[];
  readonly metrics: CardGridMetrics;
  /** The fold of the screen, under which no card lies. */
  readonly fold?: FoldGap | null;
  /** Whether cards are being arranged. When that ends, a card that is being dragged goes back to its place. */
  readonly isEditing: boolean;
  /** Whether cards can be moved and have a menu, and `onVisible` is called. */
  readonly isEnabled: boolean;
  /** Draws a card. Pass a function that stays the same, or all cards are drawn anew with their board. */
  readonly renderCard: (card: Card, look: CardLook) => ReactNode;
  /** Names a card for users who cannot see it. */
  readonly labelOf: (card: Card) => string;
  /** Called with the ids of all cards in their new order. */
  readonly onReorder: (ids: readonly string[]) => void;
  /** Called when a card begins to move: the time to begin editing. */
  readonly onDragStart?: (() => void) | undefined;
  /** Called for a right click, or a long press that has moved nothing. */
  readonly onMenu?: ((card: Card, point: Point) => void) | undefined;
  /**
   * Called with the cards in sight, when they are others and when the window is seen again. Not while cards are
   * arranged.
   */
  readonly onVisible?: ((cards: readonly Card[]) => void) | undefined;
  readonly ref?: Ref<CardGridHandle> | undefined;
}

/** Cards of different sizes, which the user puts into another order by hand. */
export function ReorderableCardGrid<Card extends GridCard>(props: ReorderableCardGridProps<Card>) {
  const { items, metrics, isEditing, isEnabled, renderCard, labelOf, onReorder, onDragStart, onMenu } = props;
  const grid = useRef<HTMLUListElement>(null);
  // The elements stay in one order and are only placed anew, so that no card loses its focus, or how far it was
  // scrolled.
  const drawn = items.toSorted((a, b) => (a.id < b.id ? -1 : 1));
  const slots = drawn.map(({ id }) => id).join();
  const sizes = useCardSizes(grid, slots, metrics.hasOwnHeights);
  const layout = (cards: readonly GridCard[]) =>
    metrics.hasOwnHeights
      ? layoutCardRows(cards, sizes.width, metrics, sizes.heights)
      : layoutCardGrid(cards, sizes.width, metrics, props.fold);

  const { order, draggedId, copyPlace, cancelDrag } = useCardDrag({
    ...{ grid, items, isEditing, isEnabled, layout, labelOf, onReorder, onDragStart },
  });
  const draggedCard = items.find(({ id }) => id === draggedId);
  const copy = useMemo(
    () => draggedCard && renderCard(draggedCard, { isCopy: true, isEditing: false }),
    [draggedCard, renderCard],
  );
  const { places, height } = layout(order);

  const moments = useService(appMomentsKey);
  const inSight = useCardsInSight(grid, sizes.width > 0 ? slots : '');
  // The page opens before its cards, which come one by one. Where a later one would move others, they come together.
  const isOpening = inSight.size === 0 && !metrics.hasOwnHeights;
  const tellVisible = useEffectEvent(() => props.onVisible?.(items.filter(({ id }) => inSight.has(id))));
  const isQuiet = !isEnabled || isEditing || draggedId !== null || inSight.size === 0;
  // biome-ignore lint/correctness/useExhaustiveDependencies: told again when others are in sight, or somebody looks again.
  useEffect(() => {
    if (isQuiet) return;
    tellVisible();
    return moments.join('ReorderableCardGrid', { back: () => tellVisible() });
  }, [isQuiet, inSight, moments]);

  useImperativeHandle(props.ref, () => ({
    cancelDrag,
    scrollToCard(id) {
      requestAnimationFrame(() => {
        const slot = grid.current?.querySelector<HTMLElement>(`[data-card="${CSS.escape(id)}"]`);
        if (!slot) return;
        const view = viewAround(slot);
        slot.focus({ preventScroll: true });
        const distance = slot.getBoundingClientRect().top - view.getBoundingClientRect().top;
        // A header may stay at the top of what scrolls.
        const covered = Number.parseFloat(getComputedStyle(view).scrollPaddingTop) || 0;
        glideScroll(view, view.scrollTop + distance - covered - metrics.spacing, 260, () => {});
      });
    },
  }));

  return (
    <ul
      ref={grid}
      className={styles.grid}
      style={{ height }}
      data-dragging={draggedId === null ? undefined : ''}
      aria-label={isEditing ? '组件拖排' : undefined}
    >
      {sizes.width > 0 &&
        drawn.map(card => (
          <Slot
            key={card.id}
            {...{ card, renderCard, isEditing }}
            place={places.get(card.id)}
            order={order.indexOf(card)}
            label={labelOf(card)}
            hasOwnHeight={metrics.hasOwnHeights}
            isOpening={isOpening}
            isDragged={card.id === draggedId}
            isResting={draggedId !== null || !inSight.has(card.id)}
            onMenu={isEnabled ? onMenu : undefined}
          />
        ))}
      {copyPlace && createPortal(copy, copyPlace)}
    </ul>
  );
}

interface SlotProps<Card extends GridCard> {
  readonly card: Card;
  readonly renderCard: ReorderableCardGridProps<Card>['renderCard'];
  readonly label: string;
  readonly place: CardPlace | undefined;
  readonly order: number;
  readonly hasOwnHeight: boolean;
  readonly isOpening: boolean;
  readonly isEditing: boolean;
  readonly isDragged: boolean;
  readonly isResting: boolean;
  readonly onMenu: ReorderableCardGridProps<Card>['onMenu'];
}

function Slot<Card extends GridCard>(props: SlotProps<Card>) {
  const { card, renderCard, place, isDragged, isResting, onMenu } = props;
  const around = useContext(ServicesContext);
  const [ticker] = useState(() => new RestingTicker(around.get(deviceKey).clock, around.get(tickerKey)));
  const services = useMemo(() => new Services(around).provide(tickerKey, ticker), [around, ticker]);
  useEffect(() => {
    ticker.isResting.value = isResting;
  }, [ticker, isResting]);
  // A card that is only moved is not drawn anew.
  const isEditing = useInTurn(props.isEditing, props.order);
  const isDrawn = useInTurn(true, props.order, !props.isOpening);
  const content = useMemo(
    () => isDrawn && renderCard(card, { isCopy: false, isEditing }),
    [card, renderCard, isDrawn, isEditing],
  );
  if (!place) return null;

  // Places between two pixels would blur texts and lines.
  const [left, right] = [Math.round(place.left), Math.round(place.left + place.width)];
  const [top, bottom] = [Math.round(place.top), Math.round(place.top + place.height)];
  return (
    <li
      data-card={card.id}
      className={styles.slot}
      style={{
        translate: `${left}px ${top}px`,
        width: right - left,
        height: props.hasOwnHeight ? undefined : bottom - top,
        // As a text, since React takes a number for pixels.
        readingOrder: String(props.order),
      }}
      // With -1, Tab would pass over everything on the card.
      tabIndex={props.isEditing ? 0 : undefined}
      {...(props.isEditing && { 'aria-label': props.label, 'aria-keyshortcuts': 'Alt+Enter' })}
      onContextMenu={event => {
        if (!onMenu || event.defaultPrevented) return;
        event.preventDefault();
        onMenu(card, { left: event.clientX, top: event.clientY });
      }}
    >
      <div className={isDragged ? `${styles.card} ${styles.lifted}` : styles.card}>
        <ServicesContext value={services}>{content}</ServicesContext>
      </div>
      {isDragged && (
        <div className={styles.placeholder}>
          <DragIndicatorRounded />
        </div>
      )}
    </li>
  );
}

/**
 * Follows a value as many frames later as `turn` says: all cards at once would hold up the one that is just being
 * lifted.
 */
function useInTurn<T>(value: T, turn: number, first = value): T {
  const [shown, setShown] = useState(first);
  const turnNow = useEffectEvent(() => turn);
  useEffect(() => {
    if (shown === value) return;
    let waiting = turnNow();
    let frame = requestAnimationFrame(function step() {
      if (waiting-- > 0) frame = requestAnimationFrame(step);
      else setShown(value);
    });
    return () => cancelAnimationFrame(frame);
  }, [shown, value]);
  return shown;
}
