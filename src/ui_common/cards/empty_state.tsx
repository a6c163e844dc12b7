import type { SvgIconComponent } from '@mui/icons-material';
import Button from '@mui/material/Button';
import { CardShell } from './card_shell.tsx';
import styles from './empty_state.module.css';

export interface EmptyStateProps {
  readonly icon?: SvgIconComponent | undefined;
  readonly text: string;
  readonly hint?: string | undefined;
  /** A button for the next sensible thing to do. */
  readonly action?: { readonly label: string; readonly run: (button: HTMLElement) => unknown } | undefined;
  /** Whether the page has a filled button for the same thing already. */
  readonly isQuiet?: boolean;
  /** "page" fills what would hold the list, "section" takes little room among others, "line" is a card of its own. */
  readonly look?: 'page' | 'section' | 'line';
}

/** What stands in place of a list that has nothing to show. */
export function EmptyState({ icon: Icon, text, hint, action, isQuiet, look = 'page' }: EmptyStateProps) {
  const content = (
    <>
      {Icon && (
        <span className={styles.icon}>
          <Icon fontSize="inherit" />
        </span>
      )}
      <p className={styles.text}>{text}</p>
      {hint && <p className={styles.hint}>{hint}</p>}
      {action && (
        <Button
          variant={look === 'page' && !isQuiet ? 'contained' : 'text'}
          size={look === 'page' ? 'medium' : 'small'}
          className={styles.action ?? ''}
          onClick={event => action.run(event.currentTarget)}
        >
          {action.label}
        </Button>
      )}
    </>
  );
  const className = `${styles.empty} ${styles[look]}`;
  return look === 'line' ? (
    <CardShell className={className}>{content}</CardShell>
  ) : (
    <div className={className}>{content}</div>
  );
}
