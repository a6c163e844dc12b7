/*
 * Lists the kinds of the plan in rows that can be dragged, edited and switched in or out of the
 * cycle. It keeps no copy of the plan: changes go to methods of the form, and the rows are drawn
 * from form.plan. The index of a kind is its place in the cycle counted from 1, and 0 means that
 * it takes no turns.
 */
import DragIndicatorRounded from '@mui/icons-material/DragIndicatorRounded';
import IconButton from '@mui/material/IconButton';
import type { CSSProperties } from 'react';
import { presenterKey } from '../../../ui_common/dialogs/presenter.ts';
import { cssColor } from '../../../ui_common/look/color.ts';
import { CompactSwitch } from '../../../ui_common/rows/compact_switch.tsx';
import { NamedRowButton } from '../../../ui_common/rows/named_row_button.tsx';
import { useDragToSort } from '../../../ui_common/sorting/use_drag_to_sort.tsx';
import { useService } from '../../../ui_common/state/services_context.tsx';
import type { ShiftKind } from '../plan/shift_kind.ts';
import styles from './cycle_list.module.css';
import type { ShiftPlanFormState } from './shift_plan_editor.ts';
import { showShiftKindEditor } from './show_shift_kind_editor.tsx';

/** The kinds of shifts in the order in which they take turns. */
export function CycleList({ form }: { readonly form: ShiftPlanFormState }) {
  const presenter = useService(presenterKey);
  // These are positions in the whole list counted from 0, including kinds that take no turns, and
  // not places in the cycle. moveKind(4, 0) brings the fifth row to the top.
  const drag = useDragToSort((from, to) => form.moveKind(from, to));

  async function edit(kind: ShiftKind): Promise<void> {
    const answer = await showShiftKindEditor(presenter, kind);
    // A deletion goes by id, since the name or place of a kind may change. An empty answer leaves
    // the form as it was.
    if (answer === 'delete') form.deleteKind(kind.id);
    else if (answer) form.changeKind(answer);
  }

  return (
    <ul className={styles.kinds}>
      {form.plan.workList.map(kind => {
        const { id, name, color, index } = kind;
        // Row and place can differ: with 早班 1, 白班 0 and 夜班 2, the third row reads 第 2 位.
        const isInCycle = index > 0;
        return (
          <li
            key={id}
            className={isInCycle ? styles.inCycle : undefined}
            style={{ '--shift': cssColor(color) } as CSSProperties}
          >
            <IconButton size="small" aria-label={`拖动排序${name}`} className={styles.handle} {...drag}>
              <DragIndicatorRounded />
            </IconButton>
            <span className={styles.dot} />
            <NamedRowButton
              name={name}
              details={[[placeText(kind), !kind.skip && kind.timeText()].filter(Boolean).join(' · ')]}
              className={styles.texts}
              onClick={() => edit(kind)}
            />
            <span className={styles.switch}>
              <CompactSwitch
                value={isInCycle}
                onChange={on => form.setInCycle(kind, on)}
                label={`加入${name}循环`}
                color={cssColor(color)}
              />
            </span>
          </li>
        );
      })}
    </ul>
  );
}

function placeText({ skip, index }: ShiftKind): string {
  // Asked before the place, so a kind with skip reads 跳过 even where it has a place in the cycle.
  if (skip) return '跳过';
  return index > 0 ? `第 ${index} 位` : '未加入循环';
}
