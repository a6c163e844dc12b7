import Checkbox from '@mui/material/Checkbox';
import { type CSSProperties, memo, type ReactNode } from 'react';
import { timeLines } from '../../calendar_ui/day/agenda_item_texts.ts';
import { useItemColor } from '../../calendar_ui/day/use_item_color.tsx';
import { cssColor } from '../../ui_common/look/color.ts';
import { RowButton } from '../../ui_common/rows/row_button.tsx';
import type { ItemRow } from './item_days.ts';
import styles from './tick_row.module.css';

interface TickRowProps {
  readonly row: ItemRow;
  readonly isTicked: boolean;
  /** False when there is nothing more to do with it. */
  readonly isOpen: boolean;
  readonly onToggle: (id: string) => void;
  readonly onOpen: (row: ItemRow, anchor: HTMLElement) => void;
  /** Below the title. */
  readonly children?: ReactNode;
}

/** An item that is to be worked on, unless its tick is taken away. A press on the rest of the row opens it. */
export const TickRow = memo(function TickRow(props: TickRowProps) {
  const { row, isTicked, isOpen, onToggle, onOpen, children } = props;
  const { id, title, description, location, color } = row.entry;
  const note = [location, description].filter(text => text?.trim()).join(' · ');
  return (
    <li
      className={isOpen ? styles.row : `${styles.row} ${styles.done}`}
      style={{ '--own': cssColor(useItemColor(color)) } as CSSProperties}
    >
      <Checkbox
        size="small"
        checked={isTicked}
        disabled={!isOpen}
        onChange={() => onToggle(id)}
        className={styles.box ?? ''}
        slotProps={{ input: { 'aria-label': title } }}
      />
      {!row.kindLabel && <span className={styles.time}>{timeLines(row.entry)}</span>}
      <RowButton disabled={!isOpen} onClick={event => onOpen(row, event.currentTarget)}>
        <span className={styles.title}>{title}</span>
        {note && <span className={styles.note}>{note}</span>}
        {children}
      </RowButton>
    </li>
  );
});
