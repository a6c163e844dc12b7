import CloseRounded from '@mui/icons-material/CloseRounded';
import MailOutlineRounded from '@mui/icons-material/MailOutlineRounded';
import PhoneIphoneRounded from '@mui/icons-material/PhoneIphoneRounded';
import Button from '@mui/material/Button';
import Checkbox from '@mui/material/Checkbox';
import IconButton from '@mui/material/IconButton';
import Link from '@mui/material/Link';
import { type ReactNode, useContext, useId } from 'react';
import logo from '../../../assets/images/logo.svg?url';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import { agreementPageKey, privacyPageKey } from '../../settings/frame/about/legal_pages.ts';
import { usePageFrame } from '../../ui_common/pages/page_frame.tsx';
import { PageHeader } from '../../ui_common/pages/page_header.tsx';
import { ServicesContext, useService } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { AccountTextField, FormFields, PasswordField, SubmitButton } from '../credentials/account_fields.tsx';
import { CodeRow } from '../credentials/code_row.tsx';
import { usePageResult } from '../credentials/page_result.tsx';
import type { SignInPageInput } from './open_sign_in_page.ts';
import { SignInForm, type SignInStep } from './sign_in_form.ts';
import styles from './sign_in_page.module.css';
import { StepSwitch } from './step_switch.tsx';

const steps: Readonly<Record<SignInStep, (props: StepProps) => ReactNode>> = {
  input: AccountStep,
  login: PasswordStep,
  register: RegistrationStep,
};

export function SignInPage({ input }: { readonly input: SignInPageInput }) {
  const services = useContext(ServicesContext);
  const { exits } = usePageFrame();
  const close = usePageResult<void>(input.onClosed, undefined);
  const form = useViewState(SignInForm, { services, close });
  return (
    <div className={styles.page} data-covered={form.isCovered || undefined}>
      {exits.close ? (
        <IconButton aria-label="关闭" className={styles.close} onClick={exits.close}>
          <CloseRounded />
        </IconButton>
      ) : (
        <PageHeader title="欢迎使用 Corvel日历" />
      )}
      <div className={styles.content}>
        <header className={styles.welcome}>
          <img src={logo} alt="" />
          <h2>Corvel日历</h2>
          <p>Corvel日历 · 掌控每一天</p>
        </header>
        <StepSwitch
          step={form.step}
          draw={step => {
            const Step = steps[step];
            return <Step form={form} />;
          }}
        />
      </div>
    </div>
  );
}

interface StepProps {
  readonly form: SignInForm;
}

function AccountStep({ form }: StepProps) {
  return (
    <FormFields onSubmit={() => form.continueWithAccount()}>
      <AccountTextField
        hint="请输入手机号或邮箱"
        value={form.account}
        autoFocus
        readOnly={form.busy}
        inputMode="email"
        autoComplete="username"
        onChange={account => form.type({ account })}
      />
      <SubmitButton busy={form.busy}>继续</SubmitButton>
    </FormFields>
  );
}

function PasswordStep({ form }: StepProps) {
  return (
    <FormFields onSubmit={() => form.submitPasswordLogin()}>
      <AccountChip form={form} />
      <PasswordField
        hint="请输入登录密码"
        value={form.password}
        autoFocus
        readOnly={form.busy}
        onChange={password => form.type({ password })}
      />
      <div className={styles.line}>
        <Consent form={form} verb="登录" />
        <Button size="small" className={styles.forgotten} onClick={() => form.openPasswordReset()}>
          忘记密码?
        </Button>
      </div>
      <SubmitButton busy={form.busy}>登录</SubmitButton>
      <Button disabled={form.busy} onClick={() => form.chooseAnotherAccount()}>
        使用其他账号
      </Button>
    </FormFields>
  );
}

function RegistrationStep({ form }: StepProps) {
  return (
    <FormFields onSubmit={() => form.submitRegistration()}>
      <h3 className={styles.title}>创建新账号</h3>
      <AccountChip form={form} />
      <PasswordField
        isNew
        hint="设置登录密码"
        value={form.password}
        autoFocus
        readOnly={form.busy}
        onChange={password => form.type({ password })}
      />
      <CodeRow
        code={form.code}
        address={form.account.trim()}
        busy={form.busy}
        onSend={() => form.sendRegistrationCode()}
      />
      <Consent form={form} verb="注册" />
      <SubmitButton busy={form.busy}>注册并登录</SubmitButton>
      <Button disabled={form.busy} onClick={() => form.chooseAnotherAccount()}>
        返回
      </Button>
    </FormFields>
  );
}

function AccountChip({ form }: StepProps) {
  const account = form.account.trim();
  return (
    <div className={styles.account}>
      {form.accountKind === 'phone' ? <PhoneIphoneRounded /> : <MailOutlineRounded />}
      <span>{account}</span>
      {/* For password managers, which look for a field. */}
      <input hidden readOnly autoComplete="username" value={account} />
    </div>
  );
}

function Consent({ form, verb }: StepProps & { readonly verb: string }) {
  const pages = useService(pageOpenerKey);
  const id = useId();
  return (
    <label htmlFor={id} className={styles.consent}>
      <Checkbox
        id={id}
        size="small"
        checked={form.consentGiven}
        onChange={event => form.type({ consentGiven: event.target.checked })}
      />
      <span>
        {verb}即表示你同意{' '}
        <Link component="button" type="button" onClick={() => pages.open(privacyPageKey)}>
          隐私政策
        </Link>{' '}
        与{' '}
        <Link component="button" type="button" onClick={() => pages.open(agreementPageKey)}>
          用户协议
        </Link>
      </span>
    </label>
  );
}
