/*
 * Connects a list of groups to the drag layer: the list is the source and the whole panel the
 * target. Both work on the groups without the default one, and find rows in the DOM by their
 * data-key when they need them. A drop is reported as two positions through onReorderGroups;
 * nothing is reordered here.
 */
import type { RefObject } from 'react';
import { DragKind } from '../../ui_common/drag/drag_layer.ts';
import { useDragSource } from '../../ui_common/drag/use_drag_source.tsx';
import { useDropTarget } from '../../ui_common/drag/use_drop_target.tsx';
import { defaultGroupKey, type GroupNavigation, type GroupNavigationItem } from './group_navigation.ts';
import styles from './groups_by_hand.module.css';

const groupDrag = new DragKind<GroupNavigationItem>('group');

/** So far below the list one still becomes the last. */
const spareHeight = 40;

/** Lets the user put the groups of a list in another order. A line shows where one would land. */
export function useGroupsByHand(
  panel: RefObject<HTMLElement | null>,
  list: RefObject<HTMLUListElement | null>,
  { groups, onReorderGroups }: Pick<GroupNavigation, 'groups' | 'onReorderGroups'>,
): void {
  // The default group can be neither dragged nor passed, and the positions given to
  // onReorderGroups do not count it.
  const movable = groups.filter(({ key }) => key !== defaultGroupKey);
  const rowOf = (item: GroupNavigationItem | undefined) =>
    [...(list.current?.children ?? [])].find(
      row => row instanceof HTMLElement && row.dataset.key === item?.key,
    );

  useDragSource(list, pressed => {
    const element = pressed.closest('li');
    const item = movable.find(({ key }) => key === element?.dataset.key);
    // A press on a button that opens a menu starts no drag.
    if (!element || !item || pressed.closest('[aria-haspopup]')) return null;
    const { left, bottom } = element.getBoundingClientRect();
    const onHeld = () => item.onMore?.({ left: left + 32, top: bottom });
    return { kind: groupDrag, payload: item, label: item.label, element, onHeld };
  });

  useDropTarget(panel, groupDrag, (dragged, { top }) => {
    const area = list.current?.getBoundingClientRect();
    if (!area || top < area.top || top > area.bottom + spareHeight) return null;
    const from = movable.findIndex(({ key }) => key === dragged.key);
    // The first group whose middle lies below the pointer; the dragged one would land before it.
    const after = movable.findIndex(item => {
      const box = rowOf(item)?.getBoundingClientRect();
      return box !== undefined && top < box.top + box.height / 2;
    });
    const gap = after < 0 ? movable.length : after;
    // The gaps on either side of the dragged group leave the order as it is: for the group at 1
    // these are gaps 1 and 2.
    if (from < 0 || gap === from || gap === from + 1) return null;
    // Undefined for the gap at the end, where the line goes below the last group instead.
    const next = movable[gap];
    const row = rowOf(next ?? movable.at(-1));
    const line = (next ? styles.lineAbove : styles.lineBelow) ?? '';
    return {
      key: gap,
      label: next ? `移到${next.label}之前` : '移到最后',
      show() {
        row?.classList.add(line);
        return () => row?.classList.remove(line);
      },
      run: () => onReorderGroups(from, gap),
    };
  });
}
