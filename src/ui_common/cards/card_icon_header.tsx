import type { ReactNode } from 'react';
import styles from './card_icon_header.module.css';
import { CardShell } from './card_shell.tsx';

interface CardIconHeaderProps {
  readonly icon: ReactNode;
  readonly text: string;
}

/** A card of one quiet line, such as where a list is empty. */
export function CardIconHeader({ icon, text }: CardIconHeaderProps) {
  return (
    <CardShell className={styles.line}>
      {icon}
      <span>{text}</span>
    </CardShell>
  );
}
