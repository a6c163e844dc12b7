import { type ReactNode, useContext, useState } from 'react';
import { Services } from '../../app_state/services.ts';
import { signedInUsers } from '../../cloud/session/fixtures/signed_in_users.ts';
import { userManagerKey } from '../../cloud/session/user_manager.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { BindPage } from '../credentials/bind_page.tsx';
import { PasswordPage } from '../credentials/password_page.tsx';
import { SignInPage } from './sign_in_page.tsx';
import { CompleteProfilePage } from './weixin/complete_profile_page.tsx';

interface SampleProps {
  /** Whether the account has no address yet, and no password. */
  readonly isNew?: boolean;
  readonly children: ReactNode;
}

function Sample({ isNew = false, children }: SampleProps) {
  const around = useContext(ServicesContext);
  const [services] = useState(() => {
    const profile = isNew ? { phone: '', email: '', hasPassword: false } : { phone: '13800000000' };
    return new Services(around).provide(userManagerKey, signedInUsers({ profile }));
  });
  return (
    <ServicesContext value={services}>
      <main>{children}</main>
    </ServicesContext>
  );
}

const nothing = () => {};
const password = { title: '', mode: 'loggedIn', onClosed: nothing } as const;

export const screen: RegisteredScreen = {
  title: '登录',
  views: {
    登录: () => (
      <Sample>
        <SignInPage input={{ onClosed: nothing }} />
      </Sample>
    ),
    修改密码: () => (
      <Sample>
        <PasswordPage input={password} />
      </Sample>
    ),
    没有绑定: () => (
      <Sample isNew>
        <PasswordPage input={password} />
      </Sample>
    ),
    绑定手机号: () => (
      <Sample isNew>
        <BindPage input={{ kind: 'phone', onClosed: nothing }} />
      </Sample>
    ),
    完善账号信息: () => (
      <Sample isNew>
        <CompleteProfilePage />
      </Sample>
    ),
  },
};
