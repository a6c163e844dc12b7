import VisibilityOffOutlined from '@mui/icons-material/VisibilityOffOutlined';
import VisibilityOutlined from '@mui/icons-material/VisibilityOutlined';
import Button from '@mui/material/Button';
import InputAdornment from '@mui/material/InputAdornment';
import TextField from '@mui/material/TextField';
import { type HTMLAttributes, type ReactNode, type Ref, useState } from 'react';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import styles from './account_fields.module.css';
import type { AddressKind } from './address_kinds.ts';

interface AccountTextFieldProps {
  /** Also its name. */
  readonly hint: string;
  readonly value: string;
  readonly onChange: (text: string) => void;
  /** What a password manager or the keyboard may offer. */
  readonly autoComplete: string;
  readonly type?: 'text' | 'password';
  readonly inputMode?: HTMLAttributes<HTMLInputElement>['inputMode'];
  readonly inputRef?: Ref<HTMLInputElement>;
  readonly autoFocus?: boolean | undefined;
  readonly readOnly?: boolean | undefined;
  /** It is to be read, and never another one. */
  readonly isFixed?: boolean;
  readonly end?: ReactNode;
}

/** The fields of all forms around an account. */
export function AccountTextField(props: AccountTextFieldProps) {
  const {
    hint,
    value,
    onChange,
    type = 'text',
    inputRef,
    autoFocus = false,
    isFixed = false,
    end,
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
        input: { endAdornment: end && <InputAdornment position="end">{end}</InputAdornment> },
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
  const [isHidden, setHidden] = useState(true);
  return (
    <AccountTextField
      {...props}
      type={isHidden ? 'password' : 'text'}
      autoComplete={isNew ? 'new-password' : 'current-password'}
      end={
        <CvAppBarActionButton
          icon={isHidden ? <VisibilityOffOutlined /> : <VisibilityOutlined />}
          tooltip={isHidden ? '显示密码' : '隐藏密码'}
          onClick={() => setHidden(!isHidden)}
        />
      }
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
  /** What this is good for. */
  readonly purpose?: string;
  readonly onSubmit: () => void;
  readonly children: ReactNode;
}

/** Fields below one another, with one button at their end. */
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
