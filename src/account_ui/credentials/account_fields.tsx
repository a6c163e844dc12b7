import Button from '@mui/material/Button';
import TextField from '@mui/material/TextField';
import type { HTMLAttributes, ReactNode, Ref } from 'react';
import { usePasswordEye } from '../../ui_common/identity/password_eye.tsx';
import styles from './account_fields.module.css';
import type { AddressKind } from './address_kinds.ts';

interface AccountTextFieldProps {
  /** The hint in the empty field, which is also its name. */
  readonly hint: string;
  readonly value: string;
  readonly onChange: (text: string) => void;
  /** Says what a password manager or the keyboard may offer. */
  readonly autoComplete: string;
  readonly type?: 'text' | 'password';
  readonly inputMode?: HTMLAttributes<HTMLInputElement>['inputMode'];
  readonly inputRef?: Ref<HTMLInputElement>;
  readonly autoFocus?: boolean | undefined;
  readonly readOnly?: boolean | undefined;
  /** Whether the field never takes another text, and is only there to be read. */
  readonly isFixed?: boolean;
  readonly endAdornment?: ReactNode;
}

/** A text field of the forms around an account. */
export function AccountTextField(props: AccountTextFieldProps) {
  const {
    hint,
    value,
    onChange,
    type = 'text',
    inputRef,
    autoFocus = false,
    isFixed = false,
    endAdornment,
    ...input
  } = props;
  return (
    <TextField
      fullWidth
      type={type}
      placeholder={hint}
      value={value}
      autoFocus={autoFocus}
      inputRef={inputRef}
      className={`${styles.field} ${isFixed ? styles.fixed : ''}`}
      onChange={event => onChange(event.target.value)}
      slotProps={{
        htmlInput: {
          ...input,
          'aria-label': hint,
          enterKeyHint: 'done',
          spellCheck: false,
          autoCapitalize: 'off',
        },
        input: { endAdornment },
      }}
    />
  );
}

type PasswordFieldProps = Pick<
  AccountTextFieldProps,
  'hint' | 'value' | 'onChange' | 'autoFocus' | 'readOnly'
> & {
  readonly isNew?: boolean;
};

export function PasswordField({ isNew = false, ...props }: PasswordFieldProps) {
  return (
    <AccountTextField
      {...props}
      {...usePasswordEye()}
      autoComplete={isNew ? 'new-password' : 'current-password'}
    />
  );
}

const addressInputs = {
  phone: { inputMode: 'tel', autoComplete: 'tel-national' },
  email: { inputMode: 'email', autoComplete: 'email' },
} as const;

type AddressFieldProps = Pick<
  AccountTextFieldProps,
  'hint' | 'value' | 'onChange' | 'autoFocus' | 'readOnly' | 'isFixed'
> & {
  readonly kind: AddressKind;
};

export function AddressField({ kind, ...props }: AddressFieldProps) {
  return <AccountTextField {...props} {...addressInputs[kind]} />;
}

interface FormFieldsProps {
  /** A text that says what the form is good for. */
  readonly purpose?: string;
  readonly onSubmit: () => void;
  readonly children: ReactNode;
}

/** Fields one below the other, with a single button at their end. */
export function FormFields({ purpose, onSubmit, children }: FormFieldsProps) {
  return (
    <form
      noValidate
      className={styles.fields}
      onSubmit={event => {
        event.preventDefault();
        onSubmit();
      }}
    >
      {purpose && <p className={styles.purpose}>{purpose}</p>}
      {children}
    </form>
  );
}

interface SubmitButtonProps {
  readonly busy: boolean;
  readonly children: string;
}

export function SubmitButton({ busy, children }: SubmitButtonProps) {
  return (
    <Button type="submit" fullWidth variant="contained" loading={busy} className={styles.submit}>
      {children}
    </Button>
  );
}
