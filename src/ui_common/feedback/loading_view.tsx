import Button from '@mui/material/Button';
import CircularProgress from '@mui/material/CircularProgress';
import LinearProgress from '@mui/material/LinearProgress';
import Modal from '@mui/material/Modal';
import { useId } from 'react';
import { useUncovered } from '../dialogs/use_uncovered.tsx';
import type { LoadingStatus } from './loading_overlay.ts';
import styles from './loading_view.module.css';

/**
 * The loading overlay. It takes the focus and every press. A dialog that the work itself opens lies over it and can be
 * answered.
 */
export function LoadingView({ status: { text, progress, cancel } }: { readonly status: LoadingStatus }) {
  const textId = useId();
  useUncovered(true);
  return (
    <Modal
      open
      className={styles.cover}
      slotProps={{ backdrop: { className: styles.backdrop } }}
      // The keys of the pages below mean nothing now.
      onKeyDown={event => event.stopPropagation()}
      onClose={(_, reason) => reason === 'escapeKeyDown' && cancel?.()}
    >
      <div role="dialog" aria-modal aria-labelledby={textId} tabIndex={-1} className={styles.card}>
        {progress === null && <CircularProgress size={22} aria-labelledby={textId} />}
        <div id={textId} role="status" className={styles.text}>
          {text}
        </div>
        {progress !== null && (
          <LinearProgress
            variant="determinate"
            value={progress * 100}
            aria-labelledby={textId}
            className={styles.bar}
          />
        )}
        {cancel && (
          <Button className={styles.cancel} onClick={cancel}>
            取消
          </Button>
        )}
      </div>
    </Modal>
  );
}
