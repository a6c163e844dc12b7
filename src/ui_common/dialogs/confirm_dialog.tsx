import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import Button from '@mui/material/Button';
import styles from './confirm_dialog.module.css';
import { DialogFrame } from './dialog_frame.tsx';
import type { ConfirmQuestion, Layer } from './layer.ts';

interface ConfirmDialogProps {
  readonly layer: Layer;
  readonly onExited: () => void;
  readonly question: ConfirmQuestion;
  readonly answer: (confirmed: boolean) => void;
}

export function ConfirmDialog({ layer, onExited, question, answer }: ConfirmDialogProps) {
  const {
    title,
    message,
    confirmLabel,
    cancelLabel = '取消',
    destructive = false,
    isNotice = false,
  } = question;
  return (
    <DialogFrame
      layer={layer}
      onExited={onExited}
      title={title}
      titleGap={12}
      width={360}
      isAlert
      header={destructive ? <DestructiveTitle title={title} /> : undefined}
      actions={
        <>
          {!isNotice && (
            <Button autoFocus={destructive} onClick={layer.dismiss}>
              {cancelLabel}
            </Button>
          )}
          <Button
            autoFocus={!destructive}
            variant="contained"
            color={destructive ? 'error' : 'primary'}
            onClick={() => answer(true)}
          >
            {confirmLabel}
          </Button>
        </>
      }
    >
      <p className={styles.message}>{message}</p>
    </DialogFrame>
  );
}

/** The head of dialogs that take something away for good. */
export function DestructiveTitle({ title }: { readonly title: string }) {
  return (
    <header className={styles.title}>
      <DeleteOutlineRounded className={styles.icon} />
      <h2>{title}</h2>
    </header>
  );
}
