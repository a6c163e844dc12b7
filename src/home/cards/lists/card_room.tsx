import { type ReactNode, useRef } from 'react';
import { useRowKeys } from '../../../ui_common/lists/use_row_keys.tsx';
import type { CardActions } from '../card_props.ts';
import styles from './card_room.module.css';

interface CardRoomProps {
  /** Null: nothing in it answers, the check marks of todos neither. */
  readonly actions?: CardActions | null;
  readonly children: ReactNode;
}

/** All the room of a card, by which the style sheets of what is in it can go. */
export function CardRoom({ actions, children }: CardRoomProps) {
  const room = useRef<HTMLDivElement>(null);
  return (
    <div ref={room} className={styles.room} inert={actions === null} {...useRowKeys(room)}>
      {children}
    </div>
  );
}
