import Typography from '@mui/material/Typography';
import { type ReactNode, useId } from 'react';
import styles from './rows.module.css';

interface SettingsGroupProps {
  readonly title?: string | undefined;
  /** Says more beside the title. */
  readonly note?: string;
  /** The rows; hairlines part them by themselves. */
  readonly children: ReactNode;
  readonly footnote?: ReactNode;
}

/** A card of rows, for settings and for any other short list of choices. */
export function SettingsGroup({ title, note, children, footnote }: SettingsGroupProps) {
  const titleId = useId();
  return (
    <section className={styles.group} aria-labelledby={title && titleId}>
      {title && (
        <Typography id={titleId} variant="subtitle2" component="h2" className={styles.caption}>
          {title}
          {note && <span className={styles.note}>{note}</span>}
        </Typography>
      )}
      <div className={styles.card}>
        <div className={styles.cardRows}>{children}</div>
      </div>
      {footnote && (
        <Typography variant="caption" component="p" className={styles.caption}>
          {footnote}
        </Typography>
      )}
    </section>
  );
}
