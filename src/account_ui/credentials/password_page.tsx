import MailOutlineRounded from '@mui/icons-material/MailOutlineRounded';
import PhoneIphoneRounded from '@mui/icons-material/PhoneIphoneRounded';
import Button from '@mui/material/Button';
import { useContext } from 'react';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { AddressField, FormFields, PasswordField, SubmitButton } from './account_fields.tsx';
import { CodeRow } from './code_row.tsx';
import { ModeTabs } from './mode_tabs.tsx';
import type { PasswordMode, PasswordPageInput } from './open_password_page.ts';
import { usePageResult } from './page_result.tsx';
import { PasswordForm } from './password_form.ts';
import styles from './password_page.module.css';

const modeLabels: Readonly<Record<PasswordMode, string>> = {
  loggedIn: '原密码',
  phoneReset: '手机找回',
  emailReset: '邮箱找回',
};

/** 设置密码, 修改密码, 找回密码 */
export function PasswordPage({ input: { mode, account, onClosed } }: { readonly input: PasswordPageInput }) {
  const services = useContext(ServicesContext);
  const close = usePageResult<boolean>(onClosed, false);
  const form = useViewState(PasswordForm, { services, mode, account, close });
  const { busy, modes } = form;
  if (modes.length === 0) return <AddressMissing form={form} />;
  return (
    <FormFields purpose={form.statusText} onSubmit={() => form.submit()}>
      {modes.length > 1 && (
        <ModeTabs
          label="验证方式"
          tabs={modes.map(value => ({ value, label: modeLabels[value] }))}
          value={form.mode}
          onChange={value => form.choose(value)}
        />
      )}
      {form.mode === 'loggedIn' ? (
        <PasswordField
          key="old"
          hint="原密码"
          value={form.oldPassword}
          autoFocus
          readOnly={busy}
          onChange={oldPassword => form.type({ oldPassword })}
        />
      ) : (
        <>
          <AddressField
            key={form.mode}
            kind={form.addressKind}
            hint={form.addressKind === 'phone' ? '手机号' : '邮箱'}
            value={form.address}
            autoFocus={form.address === ''}
            isFixed={form.profile !== null}
            readOnly={busy || form.profile !== null}
            onChange={address => form.type({ address })}
          />
          <CodeRow
            code={form.code}
            address={form.address.trim()}
            busy={busy}
            onSend={() => form.sendCode()}
          />
        </>
      )}
      <PasswordField
        isNew
        hint="设置新密码"
        value={form.password}
        readOnly={busy}
        onChange={password => form.type({ password })}
      />
      {form.consequence && <p className={styles.consequence}>{form.consequence}</p>}
      <SubmitButton busy={busy}>确认</SubmitButton>
    </FormFields>
  );
}

function AddressMissing({ form }: { readonly form: PasswordForm }) {
  return (
    <div className={styles.missing}>
      <p>需要先绑定手机号或邮箱才能设置密码</p>
      <div className={styles.ways}>
        <Button variant="outlined" startIcon={<PhoneIphoneRounded />} onClick={() => form.bind('phone')}>
          绑定手机号
        </Button>
        <Button variant="outlined" startIcon={<MailOutlineRounded />} onClick={() => form.bind('email')}>
          绑定邮箱
        </Button>
      </div>
    </div>
  );
}
