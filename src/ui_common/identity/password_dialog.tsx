/*
 * Opens the password dialog and turns the way it closes into a yes or no. The form draws what
 * PasswordDialogState holds and passes typing, submitting and the device button back to it. A
 * proof from either the password or the device closes the dialog with true, cancelling closes it
 * with false.
 */
import ErrorOutlineRounded from '@mui/icons-material/ErrorOutlineRounded';
import FingerprintRounded from '@mui/icons-material/FingerprintRounded';
import LockOutlined from '@mui/icons-material/LockOutlined';
import Button from '@mui/material/Button';
import TextField from '@mui/material/TextField';
import type { Services } from '../../app_state/services.ts';
import type { DeviceAuthenticator } from '../../platform/device_authenticator.ts';
import { DialogButtons } from '../dialogs/dialog_buttons.tsx';
import { useKeepOpen } from '../dialogs/keep_open.tsx';
import { presenterKey } from '../dialogs/presenter.ts';
import { useViewState } from '../state/use_view_state.tsx';
import { accountPasswordKey } from './identity_proof.ts';
import styles from './password_dialog.module.css';
import { type PasswordDialogProps, PasswordDialogState } from './password_dialog.ts';
import { usePasswordEye } from './password_eye.tsx';

/** Asks for the password of the account that is signed in, and offers the device's own check if one is given. */
export async function showNotePasswordDialog(
  services: Services,
  title: string,
  device: DeviceAuthenticator | null,
): Promise<boolean> {
  // Read once, so the dialog keeps to this account for as long as it is open.
  const account = services.get(accountPasswordKey);
  const isProved = await services
    .get(presenterKey)
    .showSharedDialog<boolean>(
      title,
      close => (
        <PasswordDialog
          account={account}
          device={device}
          onProved={() => close(true)}
          onCancel={() => close(false)}
        />
      ),
      { width: 400, header: () => <Header title={title} />, staysOnOutsidePress: true },
    );
  // Only an explicit true is a proof. Any other way of closing counts as none.
  return isProved === true;
}

/**
 * The title comes from the caller and names what is being unlocked, while the line below it stays
 * the same.
 */
function Header({ title }: { readonly title: string }) {
  return (
    <header className={styles.header}>
      <span className={styles.tile}>
        <LockOutlined />
      </span>
      <div>
        <h2 className={styles.title}>{title}</h2>
        <p className={styles.subtitle}>请输入登录密码</p>
      </div>
    </header>
  );
}

/**
 * `onCancel` is split off because the state has no part in cancelling. The remaining props are
 * what the state is made with.
 */
function PasswordDialog({ onCancel, ...props }: PasswordDialogProps & { readonly onCancel: () => void }) {
  const state = useViewState(PasswordDialogState, props);
  const { type, endAdornment } = usePasswordEye();
  const { busy, biometricBusy, errorText, fieldError } = state;
  // Follows the password check alone. While the device is asking, `busy` stays false and the
  // cancel button can be used.
  useKeepOpen(busy);
  // As a form, it is also submitted by Enter in the field. Errors appear in two places: the answer
  // to a submitted password above the field, and a password that was too short or empty to submit
  // under it.
  return (
    <form
      noValidate
      onSubmit={event => {
        // The browser would otherwise submit the form itself and load the page anew, losing the
        // dialog. The promise needs no handler here, because the state turns a failed check into a
        // text.
        event.preventDefault();
        void state.submit();
      }}
    >
      {errorText !== '' && (
        <p role="alert" className={styles.error}>
          <ErrorOutlineRounded />
          {errorText}
        </p>
      )}
      <TextField
        fullWidth
        autoFocus
        type={type}
        label="密码"
        placeholder="请输入登录密码"
        autoComplete="current-password"
        value={state.password}
        error={fieldError !== ''}
        helperText={fieldError}
        onChange={event => state.type(event.target.value)}
        slotProps={{
          // A disabled field would lose the focus, and a wrong password is typed again.
          htmlInput: { enterKeyHint: 'done', readOnly: busy },
          formHelperText: { role: 'alert' },
          input: { endAdornment },
        }}
      />
      {props.device && (
        <Button
          fullWidth
          variant="outlined"
          startIcon={<FingerprintRounded />}
          loading={biometricBusy}
          disabled={busy}
          onClick={() => state.askDevice()}
          className={styles.device}
        >
          使用生物识别
        </Button>
      )}
      <DialogButtons>
        <Button disabled={busy} onClick={onCancel}>
          取消
        </Button>
        <Button type="submit" variant="contained" loading={busy}>
          确定
        </Button>
      </DialogButtons>
    </form>
  );
}
