import { type RefObject, useCallback, useContext, useEffect, useRef, useState } from 'react';
import { deviceKey } from '../../../app_state/device_services.ts';
import { DragKind, dragLayerKey } from '../../../ui_common/drag/drag_layer.ts';
import { useDragSource } from '../../../ui_common/drag/use_drag_source.tsx';
import { useDropTarget } from '../../../ui_common/drag/use_drop_target.tsx';
import type { Point } from '../../../ui_common/menus/menu_place.ts';
import { ServicesContext } from '../../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../../ui_common/state/use_notifier.tsx';
import type { CardGridLayout, GridCard } from './layout_card_grid.ts';
import { nearestPlace, optionsOf, withCardAt } from './nearest_place.ts';
import styles from './reorderable_card_grid.module.css';

/** How long a press lasts until it lifts a card, in milliseconds. */
const longPress = 450;
/** Cards that are being arranged are lifted sooner. */
const shortPress = 120;
/** How long a card stays over a place until the others make room. Over one that it only passes they do not. */
const settling = 80;

interface DraggedCard {
  readonly id: string;
  /** The middle of the card, from its upper left corner. */
  readonly middle: Point;
  readonly options: ReturnType<typeof optionsOf>;
  /** The element that scrolls with the grid in it. */
  readonly view: HTMLElement;
}

interface CardDragInput<Card extends GridCard> {
  readonly grid: RefObject<HTMLElement | null>;
  readonly items: readonly Card[];
  readonly isEditing: boolean;
  readonly isEnabled: boolean;
  readonly layout: (cards: readonly GridCard[]) => CardGridLayout;
  readonly labelOf: (card: Card) => string;
  readonly onReorder: (ids: readonly string[]) => void;
  readonly onDragStart: (() => void) | undefined;
}

/** Lets the cards of a grid be dragged. `order` says where they lie meanwhile; the elements stay in theirs. */
export function useCardDrag<Card extends GridCard>(input: CardDragInput<Card>) {
  const { grid, items, isEditing, isEnabled, layout, onReorder } = input;
  const services = useContext(ServicesContext);
  const layer = services.get(dragLayerKey);
  const { clock } = services.get(deviceKey);
  const [kind] = useState(() => new DragKind<DraggedCard>('card'));
  const dragged = useNotifier(layer, () =>
    layer.dragged?.kind === kind ? (layer.dragged.payload as DraggedCard) : null,
  );
  const [moved, setMoved] = useState<{ readonly dragged: DraggedCard; readonly to: number } | null>(null);
  /** The element in which the copy that follows the pointer is drawn. */
  const [copyPlace, setCopyPlace] = useState<Element | null>(null);
  const order = dragged && dragged === moved?.dragged ? withCardAt(items, dragged.id, moved.to) : items;
  const press = useRef<AbortController>(null);
  const cancelDrag = useCallback(() => press.current?.abort(), []);

  useDragSource(grid, pressed => {
    const slots = [...(grid.current?.children ?? [])] as HTMLElement[];
    const slot = slots.find(slot => slot.contains(pressed));
    const card = items.find(({ id }) => id === slot?.dataset.card);
    const element = slot?.firstElementChild;
    if (!isEnabled || !card || !(element instanceof HTMLElement)) return null;
    if (pressed.closest('input, textarea')) return null;
    press.current = new AbortController();
    const { offsetWidth: width, offsetHeight: height } = element;
    const middle = { left: width / 2, top: height / 2 };
    return {
      kind,
      payload: { id: card.id, middle, options: optionsOf(items, card.id, layout), view: viewAround(element) },
      label: input.labelOf(card),
      element,
      card: () => <div ref={setCopyPlace} className={styles.copy} style={{ width, height }} />,
      isCardAsLarge: true,
      rest: longPress,
      ...(isEditing ? { readyAfter: shortPress } : { mouseRests: true }),
      callOff: press.current.signal,
      onMoved() {
        // While cards are arranged, nothing on them answers. So the focus moves from there to the card itself.
        if (slot && element.contains(document.activeElement)) {
          slot.tabIndex = 0;
          slot.focus({ preventScroll: true });
        }
        input.onDragStart?.();
      },
      onHeld(point) {
        // A button stays a button, however slowly it is pressed.
        const button = isEditing && pressed.closest('button');
        if (button) return button.click();
        // What lies on the card may have a menu of its own, so the press looks like a right click.
        const { left: clientX, top: clientY } = point;
        pressed.dispatchEvent(
          new MouseEvent('contextmenu', { bubbles: true, cancelable: true, clientX, clientY }),
        );
      },
    };
  });

  // The whole page takes cards: below the last one there may be nothing of the grid, or something may float there.
  const page = useRef(document.documentElement);
  useDropTarget(page, kind, (dragged, pointer) => {
    const { id, middle, options, view } = dragged;
    const box = grid.current?.getBoundingClientRect();
    if (!box || !isInside(view, pointer)) return null;
    const placeOf = (cards: readonly Card[]) => cards.findIndex(card => card.id === id);
    const { left, top } = layer.cardPlace.value;
    const point = { left: left + middle.left - box.left, top: top + middle.top - box.top };
    const to = nearestPlace(options, placeOf(order), point);
    const isMoved = to !== placeOf(items);
    return {
      key: to,
      label: isMoved ? `移到第${to + 1}位` : '留在原处',
      show: () => clock.after(settling, () => setMoved({ dragged, to })),
      run: () => isMoved && onReorder(withCardAt(items, id, to).map(card => card.id)),
    };
  });

  const slots = items.map(({ id, size }) => `${id} ${size}`).join();
  // biome-ignore lint/correctness/useExhaustiveDependencies: what was picked up from other cards has no place here.
  useEffect(() => cancelDrag, [slots, isEnabled]);
  useEffect(() => (isEditing ? cancelDrag : undefined), [isEditing, cancelDrag]);
  useEffect(() => {
    window.addEventListener('resize', cancelDrag);
    return () => window.removeEventListener('resize', cancelDrag);
  }, [cancelDrag]);

  return { order, draggedId: dragged?.id ?? null, copyPlace, cancelDrag };
}

/** The element that scrolls when the user scrolls the cards. */
export function viewAround(element: HTMLElement): HTMLElement {
  for (let around = element.parentElement; around; around = around.parentElement) {
    if (/auto|scroll/.test(getComputedStyle(around).overflowY)) return around;
  }
  return document.documentElement;
}

function isInside(element: Element, { left, top }: Point): boolean {
  const box = element.getBoundingClientRect();
  return left >= box.left && left <= box.right && top >= box.top && top <= box.bottom;
}
