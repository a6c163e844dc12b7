import { type ReactNode, useRef } from 'react';
import { useRowKeys } from '../../../ui_common/lists/use_row_keys.tsx';
import type { CardActions } from '../card_props.ts';
import styles from './card_room.module.css';

interface CardRoomProps {
  /** If null, nothing in the card answers, not even the check marks of todos. */
  readonly actions?: CardActions | null;
  readonly children: ReactNode;
}

/** Fills a card. Style sheets of what is in it can go by its size. */
export function CardRoom({ actions, children }: CardRoomProps) {
  const room = useRef<HTMLDivElement>(null);
  return (
    <div ref={room} className={styles.room} inert={actions === null} {...useRowKeys(room)}>
      {children}
    </div>
  );
}
