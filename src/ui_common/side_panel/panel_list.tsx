import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { DragKind } from '../drag/drag_layer.ts';
import { useDragSource } from '../drag/use_drag_source.tsx';
import { useDropTarget } from '../drag/use_drop_target.tsx';
import { RowList } from '../lists/row_list.tsx';
import { useRowKeys } from '../lists/use_row_keys.tsx';
import { anchorAt } from '../menus/menu_place.ts';
import type { PanelItem } from './panel_item.ts';
import styles from './panel_list.module.css';
import { PanelRow } from './panel_row.tsx';

export function PanelList({ children }: { readonly children: ReactNode }) {
  return <RowList className={styles.list}>{children}</RowList>;
}

interface SortablePanelListProps {
  /** A row that stays above the others. */
  readonly first?: PanelItem | undefined;
  readonly items: readonly PanelItem[];
  /** Moves an item. Both are places among the items: that of the item, and that of the gap where it was let go. */
  readonly onReorder: (from: number, gap: number) => Promise<void>;
}

const rowDrag = new DragKind<PanelItem>('panel row');

/** Pixels below the list where a row that is let go still becomes the last. */
const spareHeight = 40;

/** Rows that the user can put in another order. A line shows where one would land. */
export function SortablePanelList({ first, items, onReorder }: SortablePanelListProps) {
  const panel = useRef<HTMLElement>(null);
  const list = useRef<HTMLUListElement>(null);
  const keys = useRowKeys(list);
  useLayoutEffect(() => {
    panel.current = list.current?.closest('nav') ?? null;
  }, []);
  const rowOf = (item: PanelItem | undefined) =>
    [...(list.current?.children ?? [])].find(
      row => row instanceof HTMLElement && row.dataset.key === item?.key,
    );

  useDragSource(list, pressed => {
    const element = pressed.closest('li');
    const item = items.find(({ key }) => key === element?.dataset.key);
    if (!element || !item || pressed.closest('[aria-haspopup]')) return null;
    const { left, bottom } = element.getBoundingClientRect();
    const onHeld = () => item.onMore?.(anchorAt({ left: left + 32, top: bottom }));
    return { kind: rowDrag, payload: item, label: item.label, element, onHeld };
  });

  useDropTarget(panel, rowDrag, (dragged, { top }) => {
    const area = list.current?.getBoundingClientRect();
    if (!area || top < area.top || top > area.bottom + spareHeight) return null;
    const from = items.findIndex(({ key }) => key === dragged.key);
    const after = items.findIndex(item => {
      const box = rowOf(item)?.getBoundingClientRect();
      return box !== undefined && top < box.top + box.height / 2;
    });
    const gap = after < 0 ? items.length : after;
    if (from < 0 || gap === from || gap === from + 1) return null;
    const next = items[gap];
    const row = rowOf(next ?? items.at(-1));
    const line = (next ? styles.lineAbove : styles.lineBelow) ?? '';
    return {
      key: gap,
      label: next ? `移到${next.label}之前` : '移到最后',
      show() {
        row?.classList.add(line);
        return () => row?.classList.remove(line);
      },
      run: () => onReorder(from, gap),
    };
  });

  return (
    <ul ref={list} className={styles.list} {...keys}>
      {first && <PanelRow item={first} />}
      {items.map(item => (
        <PanelRow key={item.key} item={item} isSortable />
      ))}
    </ul>
  );
}
