import Tooltip from '@mui/material/Tooltip';
import type { ReactElement } from 'react';
import styles from './titled_tooltip.module.css';

interface TitledTooltipProps {
  readonly title?: string | undefined;
  readonly message: string;
  readonly children: ReactElement;
}

/** A hint that explains more than a name does. */
export function TitledTooltip({ title, message, children }: TitledTooltipProps) {
  return (
    <Tooltip
      describeChild
      title={
        <>
          {title && <strong className={styles.title}>{title}</strong>}
          {message}
        </>
      }
    >
      {children}
    </Tooltip>
  );
}
