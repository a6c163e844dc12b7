/*
 * Draws the shell that the editors of a period and of a day share: the caller's fields, then the
 * notes, the error text and the buttons. It keeps no state of its own. It redraws when the form's
 * revision moves, and when the manager's revision changes the answer to whether another account is
 * open. Saving and cancelling both ask the form first, and the sheet closes only if the form
 * agrees.
 */
import NotesRounded from '@mui/icons-material/NotesRounded';
import Button from '@mui/material/Button';
import TextField from '@mui/material/TextField';
import type { ReactNode } from 'react';
import { FieldPart } from '../../../form_parts/fields/field_part.tsx';
import { FormBar, FormFrame } from '../../../form_parts/form_frame/form_frame.tsx';
import type { Close } from '../../../ui_common/dialogs/presenter.ts';
import { SettingsGroup } from '../../../ui_common/rows/settings_group.tsx';
import { useService } from '../../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../../ui_common/state/use_notifier.tsx';
import { cycleManagerKey } from '../../store/cycle_manager.ts';
import styles from './cycle_editor.module.css';
import type { CycleForm } from './cycle_form.ts';

export interface CycleFormProps<Form> {
  /** The state of the form, made and kept by whoever opens it. */
  readonly form: Form;
  /**
   * Called with `true` after a save and with `null` when the form is left without one.
   */
  readonly close: Close<true>;
}

interface CycleFormFrameProps extends CycleFormProps<CycleForm<{ readonly notes: string }>> {
  readonly children: ReactNode;
}

/** What the forms about periods have in common: notes, what went wrong, and the buttons. */
export function CycleFormFrame({ form, close, children }: CycleFormFrameProps) {
  useNotifier(form.revision);
  // The answer depends on the account open in the manager, which can change without the form's
  // revision moving. Hence the second listener.
  const isOutOfSight = useNotifier(useService(cycleManagerKey).revision, () => form.isOutOfSight);
  const { fields, errorText, isSaving } = form;

  async function save() {
    // On `false` the sheet stays open with what was typed. A reason given to `refuse` then shows
    // as `errorText`.
    if (await form.save()) close(true);
  }

  async function cancel() {
    if (await form.mayClose()) close(null);
  }

  // This early return has to stay below the hooks, since React needs them in the same order at
  // every draw.
  if (isOutOfSight) {
    return (
      <div className={styles.otherAccount}>
        <p role="alert">账号已切换，请关闭编辑器后重新打开。原账号资料已保留。</p>
        <Button onClick={() => close(null)}>关闭</Button>
      </div>
    );
  }
  return (
    <FormFrame form={form} onSave={save}>
      {children}
      <SettingsGroup>
        <FieldPart icon={<NotesRounded />} label="备注（可选）">
          <TextField
            className={styles.notes}
            multiline
            fullWidth
            minRows={2}
            maxRows={4}
            placeholder="记下想留意的变化"
            value={fields.notes}
            onChange={event => form.change({ notes: event.target.value })}
            slotProps={{ htmlInput: { 'aria-label': '备注', readOnly: isSaving } }}
          />
        </FieldPart>
      </SettingsGroup>
      {errorText && (
        <p role="alert" className={styles.error}>
          {errorText}
        </p>
      )}
      <FormBar form={form} onSave={save}>
        <Button onClick={cancel}>取消</Button>
      </FormBar>
    </FormFrame>
  );
}
