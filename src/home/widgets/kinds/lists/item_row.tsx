import type { CSSProperties } from 'react';
import { cssColor } from '../../../../ui_common/look/color.ts';
import { Press } from '../parts/press.tsx';
import type { WidgetItem } from '../widget_content.ts';
import styles from './item_row.module.css';

interface ItemRowProps {
  readonly item: WidgetItem;
  readonly trailing: string;
  /** Whether the background has the item's colour. */
  readonly isTinted?: boolean;
}

/** An item in one line: a bar in its colour, its title, and when it is. */
export function ItemRow({ item, trailing, isTinted = false }: ItemRowProps) {
  const { title, color, target, isDimmed } = item;
  return (
    <Press
      target={target}
      className={[styles.row, isTinted && styles.tinted, isDimmed && styles.dimmed].filter(Boolean).join(' ')}
      style={{ '--item': cssColor(color) } as CSSProperties}
    >
      <span className={styles.title}>{title}</span>
      <span className={styles.trailing}>{trailing}</span>
    </Press>
  );
}
