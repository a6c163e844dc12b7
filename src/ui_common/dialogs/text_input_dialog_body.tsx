/*
 * Draws a form with one text field and connects it to a state that outlives each render. Typing
 * goes through the state and comes back as the value of the field. Submitting, by Enter or by the
 * button, lets the state answer or refuse, while cancelling goes straight to the caller.
 */
import Button from '@mui/material/Button';
import TextField from '@mui/material/TextField';
import { useService } from '../state/services_context.tsx';
import { useViewState } from '../state/use_view_state.tsx';
import { DialogButtons } from './dialog_buttons.tsx';
import type { TextInputOptions } from './layer.ts';
import { presenterKey } from './presenter.ts';
import styles from './text_input_dialog_body.module.css';
import { TextInputDialogBodyState } from './text_input_dialog_body.ts';

interface TextInputDialogBodyProps {
  readonly label: string;
  readonly options: TextInputOptions;
  /**
   * Gets an empty string only after a confirmed deletion, since blank text is refused on
   * submitting.
   */
  readonly answer: (text: string) => void;
  readonly onCancel: () => void;
}

export function TextInputDialogBody({ label, options, answer, onCancel }: TextInputDialogBodyProps) {
  const presenter = useService(presenterKey);
  const state = useViewState(TextInputDialogBodyState, { presenter, options, answer });
  const { hint, confirmLabel = '保存', maxLength, hasCounter, deletePrompt } = options;
  // Counts the text as typed, with spaces at its ends: ' 买菜' with a `maxLength` of 20 shows 3/20.
  // A refusal takes the place of the counter until the next change.
  const counter = hasCounter && `${state.text.length}/${maxLength}`;
  return (
    // In a form, the browser ignores the Enter that ends the typing of a Chinese word.
    <form
      noValidate
      onSubmit={event => {
        // Without this the browser would send the form itself and load a new page.
        event.preventDefault();
        state.confirm();
      }}
    >
      <TextField
        fullWidth
        autoFocus
        placeholder={hint}
        value={state.text}
        error={state.isRefused}
        helperText={state.isRefused ? '内容不能为空' : counter}
        onChange={event => state.type(event.target.value)}
        onFocus={event => event.target.select()}
        slotProps={{
          htmlInput: { 'aria-label': hint ?? label, maxLength, enterKeyHint: 'done' },
          formHelperText: state.isRefused
            ? { role: 'alert', className: styles.refusal }
            : { className: `${styles.refusal} ${styles.counter}` },
        }}
      />
      <DialogButtons>
        {deletePrompt !== undefined && (
          <Button color="error" className={styles.delete} onClick={() => state.delete(deletePrompt)}>
            删除
          </Button>
        )}
        <Button onClick={onCancel}>取消</Button>
        <Button type="submit" variant="contained">
          {confirmLabel}
        </Button>
      </DialogButtons>
    </form>
  );
}
