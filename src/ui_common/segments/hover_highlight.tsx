import type { ReactNode } from 'react';
import styles from './hover_highlight.module.css';

/** Lays a rounded shade behind something small under the pointer, such as the title of a page that opens a menu. */
export function HoverHighlight({ children }: { readonly children: ReactNode }) {
  return <span className={styles.highlight}>{children}</span>;
}
