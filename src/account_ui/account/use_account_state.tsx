import { useContext, useMemo } from 'react';
import { userManagerKey } from '../../cloud/session/user_manager.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { showDropdownDatePicker } from '../../ui_common/pickers/dates/show_dropdown_date_picker.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { showVerificationCodeDialog } from '../credentials/verification_code_dialog.tsx';
import { sendCode } from '../sign_in/sign_in_requests.ts';
import type { AccountLook } from './account_rows.ts';
import { type AccountQuestions, AccountState } from './account_state.ts';
import { askAboutBirthday } from './birthday_question.tsx';
import { askToDelete } from './delete_account_form.tsx';

const unbinding = {
  phone: { title: '解绑手机', description: '点击发送验证码到当前绑定手机号' },
  email: { title: '解绑邮箱', description: '点击发送验证码到当前绑定邮箱' },
};

/** The account with the dialogs that go with its look. */
export function useAccountState(look: AccountLook, onLeft: () => void): AccountState {
  const services = useContext(ServicesContext);
  const questions = useMemo<AccountQuestions>(() => {
    const presenter = services.get(presenterKey);
    const users = services.get(userManagerKey);
    return {
      askAboutBirthday: birthday => askAboutBirthday(presenter, look, birthday),
      pickBirthday: (initialDate, anchor) =>
        showDropdownDatePicker(presenter, { initialDate, dateType: 'all', anchor }),
      askForCode: kind =>
        showVerificationCodeDialog(services, {
          ...unbinding[kind],
          send: async () => sendCode(users, kind, users.currentUser?.[kind] ?? '', 4),
        }),
      askToDelete: () => askToDelete(presenter),
    };
  }, [services, look]);
  return useViewState(AccountState, { services, look, questions, onLeft });
}
