/*
 * Asks the user to pick one of several choices, each with a button, and puts a cancel button below
 * them that dismisses the layer.
 */
import Button from '@mui/material/Button';
import styles from './choice_dialog.module.css';
import { DialogFrame } from './dialog_frame.tsx';
import type { ChoiceQuestion, Layer } from './layer.ts';

interface ChoiceDialogProps {
  readonly layer: Layer;
  readonly onExited: () => void;
  /**
   * The value of a choice is the function its button calls, so no separate answer callback is
   * needed. Labels serve as React keys and must differ.
   */
  readonly question: ChoiceQuestion<() => void>;
}

export function ChoiceDialog({ layer, onExited, question }: ChoiceDialogProps) {
  const { title, message, choices } = question;
  return (
    <DialogFrame layer={layer} onExited={onExited} title={title} titleGap={12} width={360} isAlert>
      {message && <p className={styles.message}>{message}</p>}
      <div className={styles.choices}>
        {choices.map(({ label, value }, index) => (
          <Button key={label} variant="outlined" autoFocus={index === 0} onClick={value}>
            {label}
          </Button>
        ))}
        <Button onClick={layer.dismiss}>取消</Button>
      </div>
    </DialogFrame>
  );
}
