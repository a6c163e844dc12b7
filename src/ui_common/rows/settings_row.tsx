import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import type { MouseEventHandler, ReactNode } from 'react';
import { RowIcon, RowProgress, type RowTexts, TitleAndSubtitle } from './row_texts.tsx';
import styles from './rows.module.css';

interface SettingsRowProps extends RowTexts {
  /** The value, or a control such as a drop-down. It moves below the title where both do not fit. */
  readonly trailing?: ReactNode;
  /** Makes the whole row a button that leads on; `trailing` then holds no control. */
  readonly onClick?: MouseEventHandler<HTMLElement> | undefined;
  readonly disabled?: boolean | undefined;
  /** The last choice is still being carried out; until then the row takes no other. */
  readonly busy?: boolean | undefined;
}

export function SettingsRow({ trailing, onClick, disabled, busy = false, ...texts }: SettingsRowProps) {
  const content = (
    <>
      <RowIcon {...texts} />
      <span className={styles.main}>
        <TitleAndSubtitle {...texts} />
        {trailing && <span className={styles.trailing}>{trailing}</span>}
      </span>
      {busy ? <RowProgress /> : onClick && <ChevronRightRounded className={styles.chevron} />}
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
      onClick={busy ? undefined : onClick}
    >
      {content}
    </button>
  );
}
