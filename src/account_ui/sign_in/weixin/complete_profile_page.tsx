import ForumRounded from '@mui/icons-material/ForumRounded';
import Button from '@mui/material/Button';
import { useContext } from 'react';
import { usePageFrame } from '../../../ui_common/pages/page_frame.tsx';
import { ServicesContext } from '../../../ui_common/state/services_context.tsx';
import { useViewState } from '../../../ui_common/state/use_view_state.tsx';
import { FormFields, SubmitButton } from '../../credentials/account_fields.tsx';
import { BindForm } from '../../credentials/bind_form.ts';
import { BindFields } from '../../credentials/bind_page.tsx';
import { ModeTabs } from '../../credentials/mode_tabs.tsx';
import styles from './complete_profile_page.module.css';

const kinds = [
  { value: 'phone', label: '手机号' },
  { value: 'email', label: '邮箱' },
] as const;

export function CompleteProfilePage() {
  const services = useContext(ServicesContext);
  const { close } = usePageFrame();
  const form = useViewState(BindForm, { services, kind: 'phone', close });
  return (
    <FormFields onSubmit={() => form.submit()}>
      <header className={styles.welcome}>
        <span className={styles.icon}>
          <ForumRounded />
        </span>
        <h2>欢迎加入Corvel日历</h2>
        <p>
          建议绑定手机号或邮箱并设置密码
          <br />
          方便后续登录和找回账号
        </p>
      </header>
      <ModeTabs label="绑定" tabs={kinds} value={form.kind} onChange={kind => form.switchKind(kind)} />
      <BindFields form={form} />
      <SubmitButton busy={form.busy}>立即绑定</SubmitButton>
      <Button onClick={close}>稍后再说</Button>
    </FormFields>
  );
}
