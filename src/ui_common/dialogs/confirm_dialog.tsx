/*
 * Asks a question with a confirming and a cancelling button inside the common dialog frame.
 * Confirming calls answer with true, whereas cancelling only dismisses the layer. The kind of
 * question decides the colour of the confirming button, the header and which button has the focus
 * at first.
 */
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import Button from '@mui/material/Button';
import { shortened } from '../../base/text/shortened.ts';
import styles from './confirm_dialog.module.css';
import { DialogFrame, longestTitle } from './dialog_frame.tsx';
import type { ConfirmQuestion, Layer } from './layer.ts';

interface ConfirmDialogProps {
  readonly layer: Layer;
  readonly onExited: () => void;
  readonly question: ConfirmQuestion;
  readonly answer: (confirmed: boolean) => void;
}

/** Longer messages are cut: nobody reads more before an answer. */
const longestMessage = 300;

export function ConfirmDialog({ layer, onExited, question, answer }: ConfirmDialogProps) {
  // A destructive question counts as sudden unless told otherwise, so the focus starts on cancel
  // and a hasty Enter does not delete. The frame gets the question's own isSudden instead of this
  // default: with destructive alone, a press outside still dismisses the dialog.
  const {
    title,
    message,
    confirmLabel,
    cancelLabel = '取消',
    destructive = false,
    isSudden = destructive,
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
      staysOnOutsidePress={question.isSudden}
      header={destructive ? <DestructiveTitle title={title} /> : undefined}
      actions={
        <>
          {!isNotice && (
            <Button autoFocus={isSudden} onClick={layer.dismiss}>
              {cancelLabel}
            </Button>
          )}
          <Button
            autoFocus={!isSudden}
            variant="contained"
            color={destructive ? 'error' : 'primary'}
            onClick={() => answer(true)}
          >
            {confirmLabel}
          </Button>
        </>
      }
    >
      <p className={styles.message}>{shortened(message, longestMessage)}</p>
    </DialogFrame>
  );
}

/** The head of dialogs that delete something for good. */
export function DestructiveTitle({ title }: { readonly title: string }) {
  // The frame shows a given header as it is, so the title has to be cut here to the same length as
  // the frame's own.
  return (
    <header className={styles.title}>
      <DeleteOutlineRounded className={styles.icon} />
      <h2>{shortened(title, longestTitle)}</h2>
    </header>
  );
}
