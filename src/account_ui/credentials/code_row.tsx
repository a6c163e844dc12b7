import Button from '@mui/material/Button';
import { useRef } from 'react';
import { tickerKey } from '../../app_state/device_services.ts';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { AccountTextField } from './account_fields.tsx';
import type { CodeField } from './code_field.ts';
import styles from './code_row.module.css';

interface CodeRowProps {
  readonly code: CodeField;
  /** The address to which the code goes. Empty where there is only one. */
  readonly address?: string;
  readonly hint?: string;
  /** Whether the form is waiting for another answer. */
  readonly busy?: boolean;
  /** Has a code sent. True when it is on its way. */
  readonly onSend: () => Promise<boolean>;
}

/** The field for a code, with the button that has one sent. */
export function CodeRow({ code, address = '', hint = '验证码', busy = false, onSend }: CodeRowProps) {
  const { seconds } = useService(tickerKey);
  const text = useNotifier(code, () => code.text);
  const isSending = useNotifier(code, () => code.isSending);
  const secondsLeft = useNotifier(seconds, () => code.secondsLeft(address));
  const field = useRef<HTMLInputElement>(null);
  const label = isSending ? '发送中...' : '发送验证码';
  return (
    <div className={styles.row}>
      <AccountTextField
        hint={hint}
        value={text}
        onChange={typed => code.type(typed)}
        inputRef={field}
        inputMode="numeric"
        autoComplete="one-time-code"
      />
      <Button
        variant="outlined"
        disabled={busy || isSending || secondsLeft > 0}
        className={styles.send}
        onClick={async () => {
          if (await onSend()) field.current?.focus();
        }}
      >
        {secondsLeft > 0 ? `重发(${secondsLeft})` : label}
      </Button>
    </div>
  );
}
