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
  /** What the button says, where it is not the one that is at work. */
  readonly saveLabel?: string | undefined;
  /** Shows a button that turns away. */
  readonly onCancel?: (() => void) | undefined;
  /** Other buttons, such as the one that deletes what is edited. */
  readonly actions?: ReactNode;
  /** Why it could not be saved. */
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
    // A form, since the browser submits none by the Enter that ends the typing of a Chinese word.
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
