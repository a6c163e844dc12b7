import Button from '@mui/material/Button';
import type { ReactNode } from 'react';
import { ColorPaletteRow } from '../colors/color_palette_row.tsx';
import { DialogButtons } from '../dialogs/dialog_buttons.tsx';
import { useKeepOpen } from '../dialogs/keep_open.tsx';
import { SaveButton } from '../dialogs/save_button.tsx';
import type { Color } from '../look/color.ts';
import styles from './editor_sheet_body.module.css';

interface EditorSheetBodyProps {
  /** The fields above the colours. */
  readonly children: ReactNode;
  readonly color: Color;
  readonly onColorChange: (color: Color) => void;
  readonly onSave: () => void;
  readonly saving: boolean;
  /** The text of the button that saves, for when `saving` is due to another button. */
  readonly saveLabel?: string | undefined;
  /** Turns away. With this there is a button for it. */
  readonly onCancel?: (() => void) | undefined;
  /** Other buttons, such as the one that deletes what is edited. */
  readonly actions?: ReactNode;
  /** Why what is edited could not be saved. */
  readonly error?: string | undefined;
}

/** The form of what has little more than a name and a colour, such as a list or a calendar. */
export function EditorSheetBody({
  children,
  color,
  onColorChange,
  onSave,
  saving,
  saveLabel = saving ? '保存中…' : '保存',
  onCancel,
  actions,
  error,
}: EditorSheetBodyProps) {
  useKeepOpen(saving);
  return (
    // In a form, the browser ignores the Enter that ends the typing of a Chinese word.
    <form
      noValidate
      onSubmit={event => {
        event.preventDefault();
        if (!saving) onSave();
      }}
    >
      <div className={styles.fields}>
        {children}
        <ColorPaletteRow value={color} onChange={onColorChange} disabled={saving} />
        {error && (
          <p role="alert" className={styles.error}>
            {error}
          </p>
        )}
      </div>
      <DialogButtons>
        {actions}
        {onCancel && (
          <Button disabled={saving} onClick={onCancel}>
            取消
          </Button>
        )}
        <SaveButton type="submit" saving={saving}>
          {saveLabel}
        </SaveButton>
      </DialogButtons>
    </form>
  );
}
