import type { ReactNode } from 'react';
import styles from './dialog_buttons.module.css';

/** The row of buttons at the end of a dialog, or of a form in one. */
export function DialogButtons({ children }: { readonly children: ReactNode }) {
  return <div className={styles.buttons}>{children}</div>;
}
