import type { ComponentProps } from 'react';
import styles from './card_shell.module.css';

/** The rounded ground of a card. A class or style of the owner's changes its spacing, colour and clipping. */
export function CardShell({ className = '', ...props }: ComponentProps<'div'>) {
  return <div {...props} className={`${styles.shell} ${className}`} />;
}
