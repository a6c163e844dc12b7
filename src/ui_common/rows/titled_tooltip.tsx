import type { HTMLAttributes, ReactElement } from 'react';
import { Hint } from '../hints/hint.tsx';
import styles from './titled_tooltip.module.css';

interface TitledTooltipProps {
  readonly title?: string | undefined;
  readonly message: string;
  readonly children: ReactElement<HTMLAttributes<HTMLElement>>;
}

/** A hint that explains more than a name does. */
export function TitledTooltip({ title, message, children }: TitledTooltipProps) {
  return (
    <Hint
      describeChild
      title={
        <>
          {title && <strong className={styles.title}>{title}</strong>}
          {message}
        </>
      }
    >
      {children}
    </Hint>
  );
}
