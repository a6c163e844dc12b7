import { useContext } from 'react';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { AddressField, FormFields, PasswordField, SubmitButton } from './account_fields.tsx';
import type { AddressKind } from './address_kinds.ts';
import { BindForm } from './bind_form.ts';
import { CodeRow } from './code_row.tsx';
import type { BindPageInput } from './open_bind_page.ts';
import { usePageResult } from './page_result.tsx';

export const addressHints: Readonly<Record<AddressKind, string>> = { phone: '输入手机号', email: '输入邮箱' };

const purposes: Readonly<Record<AddressKind, string>> = {
  phone: '绑定手机号可用于快捷登录与账号找回',
  email: '用于登录与找回账号',
};

/** 绑定手机号, 绑定邮箱 */
export function BindPage({ input: { kind, onClosed } }: { readonly input: BindPageInput }) {
  const services = useContext(ServicesContext);
  const close = usePageResult<boolean>(onClosed, false);
  const form = useViewState(BindForm, { services, kind, close });
  return (
    <FormFields purpose={purposes[kind]} onSubmit={() => form.submit()}>
      <BindFields form={form} />
      <SubmitButton busy={form.busy}>{form.needsPassword ? '设置密码并绑定' : '确认绑定'}</SubmitButton>
    </FormFields>
  );
}

/** The fields for the address, for the code that was sent there, and for a password where the account has none. */
export function BindFields({ form }: { readonly form: BindForm }) {
  const { busy, kind } = form;
  return (
    <>
      <AddressField
        key={kind}
        kind={kind}
        hint={addressHints[kind]}
        value={form.address}
        autoFocus
        readOnly={busy}
        onChange={address => form.type({ address })}
      />
      <CodeRow code={form.code} address={form.address.trim()} busy={busy} onSend={() => form.sendCode()} />
      {form.needsPassword && (
        <PasswordField
          isNew
          hint="设置登录密码（至少6位）"
          value={form.password}
          readOnly={busy}
          onChange={password => form.type({ password })}
        />
      )}
    </>
  );
}
