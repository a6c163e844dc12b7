import Button from '@mui/material/Button';
import Checkbox from '@mui/material/Checkbox';
import FormControlLabel from '@mui/material/FormControlLabel';
import TextField from '@mui/material/TextField';
import { DestructiveTitle } from '../../ui_common/dialogs/confirm_dialog.tsx';
import { DialogButtons } from '../../ui_common/dialogs/dialog_buttons.tsx';
import type { Presenter } from '../../ui_common/dialogs/presenter.ts';
import { usePasswordEye } from '../../ui_common/identity/password_eye.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import styles from './delete_account_form.module.css';
import { DeleteAccountFormState } from './delete_account_form.ts';

const title = '删除账号';
const confirmations = ['我已明确删除账号后我的全部数据将删除', '我确认要删除账号'];

/** Asks for the password of an account that is to be deleted. */
export function askToDelete(presenter: Presenter): Promise<string | null> {
  return presenter.showSharedDialog<string>(
    title,
    close => <DeleteAccountForm onConfirmed={close} onCancel={() => close(null)} />,
    { width: 400, header: () => <DestructiveTitle title={title} />, staysOnOutsidePress: true },
  );
}

interface DeleteAccountFormProps {
  readonly onConfirmed: (password: string) => void;
  readonly onCancel: () => void;
}

function DeleteAccountForm({ onConfirmed, onCancel }: DeleteAccountFormProps) {
  const form = useViewState(DeleteAccountFormState, { onConfirmed });
  const { type, endAdornment } = usePasswordEye();
  return (
    <form
      noValidate
      onSubmit={event => {
        event.preventDefault();
        form.confirm();
      }}
    >
      <p className={styles.message}>此操作不可恢复，将永久删除账号及其所有数据。</p>
      <p className={styles.message}>这台设备上的内容也会删除，包括还没有上传的。需要保留的请先导出。</p>
      <TextField
        fullWidth
        autoFocus
        type={type}
        placeholder="请输入当前密码"
        autoComplete="current-password"
        value={form.password}
        onChange={event => form.type(event.target.value)}
        slotProps={{
          htmlInput: { 'aria-label': '请输入当前密码', enterKeyHint: 'done' },
          input: { endAdornment },
        }}
      />
      <div className={styles.confirmations}>
        {confirmations.map((label, at) => (
          <FormControlLabel
            key={label}
            label={label}
            slotProps={{ typography: { variant: 'body2' } }}
            control={<Checkbox checked={form.ticked[at] ?? false} onChange={() => form.tick(at)} />}
          />
        ))}
      </div>
      <DialogButtons>
        <Button onClick={onCancel}>取消</Button>
        <Button type="submit" variant="contained" color="error" disabled={!form.isComplete}>
          确认删除
        </Button>
      </DialogButtons>
    </form>
  );
}
