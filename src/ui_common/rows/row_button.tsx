import type { ComponentProps } from 'react';
import styles from './row_button.module.css';

/**
 * The text of a row, where a press anywhere on the row means it. So the row is `position: relative`, and other controls
 * there take a `z-index`.
 */
export function RowButton({ className = '', ...props }: ComponentProps<'button'>) {
  return <button type="button" className={`${styles.button} ${className}`} {...props} />;
}
