import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import ExpandMoreRounded from '@mui/icons-material/ExpandMoreRounded';
import type { MouseEventHandler, ReactNode } from 'react';
import { RowIcon, RowProgress, type RowTexts, TitleAndSubtitle } from './row_texts.tsx';
import styles from './rows.module.css';

interface SettingsRowProps extends RowTexts {
  /** The value, or a control such as a drop-down. It moves below the title where both do not fit. */
  readonly trailing?: ReactNode;
  /** Makes the whole row a button that leads on; `trailing` then holds no control. */
  readonly onClick?: MouseEventHandler<HTMLElement> | undefined;
  /** What the row unfolds below itself, by its id, in place of leading on. */
  readonly unfolds?: { readonly id: string; readonly isOpen: boolean };
  readonly disabled?: boolean | undefined;
  /** Whether the last choice is still being carried out. Until then the row takes no other. */
  readonly busy?: boolean | undefined;
}

export function SettingsRow(props: SettingsRowProps) {
  const { trailing, onClick, unfolds, disabled, busy = false, ...texts } = props;
  const content = (
    <>
      <RowIcon {...texts} />
      <span className={styles.main}>
        <TitleAndSubtitle {...texts} />
        {trailing && <span className={styles.trailing}>{trailing}</span>}
      </span>
      {busy && <RowProgress />}
      {!busy && unfolds && <ExpandMoreRounded className={`${styles.chevron} ${styles.unfolds}`} />}
      {!busy && !unfolds && onClick && <ChevronRightRounded className={styles.chevron} />}
    </>
  );
  if (!onClick) return <div className={styles.row}>{content}</div>;
  return (
    <button
      type="button"
      className={styles.row}
      disabled={disabled}
      // `disabled` would take the focus away.
      aria-disabled={busy}
      aria-expanded={unfolds?.isOpen}
      aria-controls={unfolds?.id}
      onClick={busy ? undefined : onClick}
    >
      {content}
    </button>
  );
}
