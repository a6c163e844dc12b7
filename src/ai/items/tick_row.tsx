import { type CSSProperties, memo } from 'react';
import { timeLines } from '../../calendar_ui/day/agenda_item_texts.ts';
import { useItemColor } from '../../calendar_ui/day/use_item_color.tsx';
import { PillBadge } from '../../ui_common/cards/pill_badge.tsx';
import { cssColor } from '../../ui_common/look/color.ts';
import { RowButton } from '../../ui_common/rows/row_button.tsx';
import { PanelCheckbox } from '../../ui_common/side_panel/panel_checkbox.tsx';
import type { ListedItem } from './item_days.ts';
import styles from './tick_row.module.css';

interface TickRowProps {
  readonly row: ListedItem;
  readonly isTicked: boolean;
  /** False when there is nothing more to do with the item. */
  readonly isOpen: boolean;
  /** Pass the same functions to all rows and at each drawing: then a tick draws one row of hundreds. */
  readonly onToggle: (id: string) => void;
  readonly onOpen: (id: string, anchor: HTMLElement) => void;
}

/** An item with a tick, which says that it is to be worked on. A press on the rest of the row opens it. */
export const TickRow = memo(function TickRow({ row, isTicked, isOpen, onToggle, onOpen }: TickRowProps) {
  const { entry, kindLabel, badges, details } = row;
  const { id, title, description, location, color } = entry;
  const note = [location, description].filter(text => text?.trim()).join(' · ');
  return (
    <li
      className={isOpen ? styles.row : `${styles.row} ${styles.done}`}
      style={{ '--own': cssColor(useItemColor(color)) } as CSSProperties}
    >
      {/* biome-ignore lint/a11y/noLabelWithoutControl: the box names itself; the label is where a finger finds it. */}
      <label className={styles.box}>
        <PanelCheckbox value={isTicked} disabled={!isOpen} onChange={() => onToggle(id)} label={title} />
      </label>
      {!kindLabel && <span className={styles.time}>{timeLines(entry)}</span>}
      <RowButton disabled={!isOpen} onClick={event => onOpen(id, event.currentTarget)}>
        <span className={styles.title}>{title}</span>
        {note && <span className={styles.note}>{note}</span>}
        {details.map(detail => (
          <span key={detail} className={styles.detail}>
            {detail}
          </span>
        ))}
        {badges.map(badge => (
          <PillBadge key={badge.text} {...badge} />
        ))}
      </RowButton>
    </li>
  );
});
