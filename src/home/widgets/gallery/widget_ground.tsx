import type { ComponentProps } from 'react';
import styles from './widget_ground.module.css';

/** The colours of a desktop, for what shines through a widget. */
export function WidgetGround({ className = '', ...props }: ComponentProps<'div'>) {
  return <div {...props} className={`${styles.ground} ${className}`} />;
}
