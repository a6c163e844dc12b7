import Button from '@mui/material/Button';
import TextField from '@mui/material/TextField';
import { EditorSheetBody } from '../rows/editor_sheet_body.tsx';
import { useViewState } from '../state/use_view_state.tsx';
import { type LabelEditorProps, LabelEditorState } from './label_editor.ts';

interface LabelEditorViewProps extends LabelEditorProps {
  readonly onCancel: () => void;
}

/** The form of what has a name and a colour, for `showAdaptiveFormSheet`. */
export function LabelEditor({ onCancel, ...props }: LabelEditorViewProps) {
  const form = useViewState(LabelEditorState, props);
  const { action, nameError } = form;
  const isBusy = action !== null;
  return (
    <EditorSheetBody
      color={form.color}
      onColorChange={color => form.setColor(color)}
      saving={isBusy}
      saveLabel={action === '删除' ? '保存' : undefined}
      onSave={() => form.save()}
      onCancel={onCancel}
      error={form.error}
      actions={
        props.onDelete && (
          <Button color="error" disabled={isBusy} onClick={() => form.delete()}>
            删除
          </Button>
        )
      }
    >
      <TextField
        label={`${props.noun}名称`}
        autoFocus
        value={form.name}
        error={nameError !== ''}
        helperText={nameError || props.hint}
        onChange={event => form.setName(event.target.value)}
        slotProps={{
          htmlInput: { enterKeyHint: 'done', readOnly: isBusy || props.isNameFixed },
          formHelperText: { role: nameError ? 'alert' : undefined },
        }}
      />
    </EditorSheetBody>
  );
}
