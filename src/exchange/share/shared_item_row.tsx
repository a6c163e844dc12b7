/*
 * Draws one item of a share as a row with title, label, time and, where the options allow, place
 * and note. With `onToggle` it becomes a row to tick; without it, it only shows.
 */
import Checkbox from '@mui/material/Checkbox';
import type { CSSProperties } from 'react';
import { useItemColor } from '../../calendar_ui/day/use_item_color.tsx';
import { PillBadge } from '../../ui_common/cards/pill_badge.tsx';
import { cssColor } from '../../ui_common/look/color.ts';
import type { ShareOptions } from './share_request.ts';
import { type SharedItem, sharedTimeText } from './shared_item.ts';
import styles from './shared_item_row.module.css';

interface SharedItemRowProps {
  readonly shared: SharedItem;
  /** What friends will see: the row shows nothing else. */
  readonly options: ShareOptions;
  /**
   * Counts as true when left out, so that a row without a checkbox is not styled as left out.
   */
  readonly isChosen?: boolean;
  /** Missing where there is nothing to choose. */
  readonly onToggle?: () => void;
}

export function SharedItemRow({ shared, options, isChosen = true, onToggle }: SharedItemRowProps) {
  const { entry, label } = shared;
  const color = useItemColor(entry.color);
  // Becomes false, undefined or an empty string when there is nothing to show, and React draws
  // none of these. A place of blanks only is trimmed to empty, so no lone " · " follows the time.
  const place = options.showLocation && entry.location?.trim();
  const note = options.showNotes && entry.description?.trim();
  // As a `label` around the checkbox, the whole row reacts to a press; without a checkbox it has
  // to be a plain `div`.
  const Row = onToggle ? 'label' : 'div';
  return (
    <Row
      className={`${styles.row} ${isChosen ? '' : styles.left}`}
      style={{ '--own': cssColor(color) } as CSSProperties}
    >
      {onToggle && <Checkbox checked={isChosen} onChange={onToggle} className={styles.box ?? ''} />}
      <span className={styles.texts}>
        <span className={styles.title}>
          <span>{entry.title}</span>
          <PillBadge text={label} color={color} />
        </span>
        <span className={styles.detail}>
          {sharedTimeText(entry)}
          {place && ` · ${place}`}
        </span>
        {note && <span className={styles.note}>{note}</span>}
      </span>
    </Row>
  );
}
