import type { Services } from '../../app_state/services.ts';
import { syncErrorMessage } from '../../cloud/result_codes.ts';
import type { ApiResult } from '../../cloud/session/api_result.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { CodeField } from './code_field.ts';

interface VerificationCodeProps {
  readonly services: Services;
  readonly send: () => Promise<ApiResult>;
  readonly answer: (code: string | null) => void;
}

const codeLength = 6;

export class VerificationCodeState extends ViewState<VerificationCodeProps> {
  readonly code = new CodeField(this.props.services, {
    send: this.props.send,
    failureText: syncErrorMessage,
  });

  confirm(): void {
    const text = this.code.text.trim();
    if (text.length === codeLength) this.props.answer(text);
    else
      this.props.services
        .get(toastCenterKey)
        .showOverlayToast(text === '' ? '请输入验证码' : `验证码应为${codeLength}位`);
  }
}
