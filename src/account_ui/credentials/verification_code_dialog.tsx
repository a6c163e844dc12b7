import Button from '@mui/material/Button';
import { useContext } from 'react';
import type { Services } from '../../app_state/services.ts';
import type { ApiResult } from '../../cloud/session/api_result.ts';
import { DialogButtons } from '../../ui_common/dialogs/dialog_buttons.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { CodeRow } from './code_row.tsx';
import styles from './verification_code_dialog.module.css';
import { VerificationCodeState } from './verification_code_dialog.ts';

interface CodeQuestion {
  readonly title: string;
  readonly description?: string;
  readonly send: () => Promise<ApiResult>;
}

/** Has a code sent, and gives the one that the user types; null when they turn back. */
export function showVerificationCodeDialog(
  services: Services,
  { title, ...question }: CodeQuestion,
): Promise<string | null> {
  return services
    .get(presenterKey)
    .showSharedDialog<string>(title, close => <CodeQuestionBody {...question} answer={close} />, {
      width: 392,
    });
}

interface CodeQuestionBodyProps extends Omit<CodeQuestion, 'title'> {
  readonly answer: (code: string | null) => void;
}

function CodeQuestionBody({ description, send, answer }: CodeQuestionBodyProps) {
  const services = useContext(ServicesContext);
  const state = useViewState(VerificationCodeState, { services, send, answer });
  const { code } = state;
  return (
    <form
      noValidate
      onSubmit={event => {
        event.preventDefault();
        state.confirm();
      }}
    >
      {description && <p className={styles.description}>{description}</p>}
      <CodeRow code={code} hint="输入验证码" onSend={() => code.send()} />
      <DialogButtons>
        <Button onClick={() => answer(null)}>取消</Button>
        <Button type="submit" variant="contained">
          确认
        </Button>
      </DialogButtons>
    </form>
  );
}
