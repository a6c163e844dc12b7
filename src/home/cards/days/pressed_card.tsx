import type { ReactNode } from 'react';
import { RowButton } from '../../../ui_common/rows/row_button.tsx';
import type { CardActions } from '../card_props.ts';
import styles from './pressed_card.module.css';

interface PressedCardProps {
  /** What a press does, for screen readers. */
  readonly label: string;
  readonly actions: CardActions | null;
  /** Whether the content may be higher than the card, which then scrolls. Else it has the height of the card. */
  readonly isLong?: boolean;
  readonly children: ReactNode;
}

/** A card that opens what it stands for, wherever it is pressed except on its own controls. */
export function PressedCard({ label, actions, isLong = false, children }: PressedCardProps) {
  return (
    <div inert={!actions} className={isLong ? `${styles.card} ${styles.long}` : styles.card}>
      <div className={styles.sheet}>
        <RowButton className={styles.open} aria-label={label} onClick={() => actions?.open()} />
        <div className={styles.content}>{children}</div>
      </div>
    </div>
  );
}
