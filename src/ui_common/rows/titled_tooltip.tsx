import type { HTMLAttributes, ReactElement } from 'react';
import { Hint } from '../hints/hint.tsx';
import styles from './titled_tooltip.module.css';

interface TitledTooltipProps {
  readonly title?: string | undefined;
  readonly message: string;
  /** Whether only a mouse brings the hint, where a long press does something else. */
  readonly isForMouseOnly?: boolean;
  readonly children: ReactElement<HTMLAttributes<HTMLElement>>;
}

/** A hint that explains more than a name does. */
export function TitledTooltip({ title, message, isForMouseOnly = false, children }: TitledTooltipProps) {
  return (
    <Hint
      describeChild
      isForMouseOnly={isForMouseOnly}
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
