import CodeRounded from '@mui/icons-material/CodeRounded';
import DescriptionOutlined from '@mui/icons-material/DescriptionOutlined';
import PrivacyTipOutlined from '@mui/icons-material/PrivacyTipOutlined';
import Button from '@mui/material/Button';
import { type ReactNode, useContext } from 'react';
import logo from '../../../../assets/images/logo.svg?url';
import { appVersion } from '../../../app_state/app_version.ts';
import { fetchedPage } from '../../../ui_common/pages/fetched_page.tsx';
import { SettingsGroup } from '../../../ui_common/rows/settings_group.tsx';
import { SettingsRow } from '../../../ui_common/rows/settings_row.tsx';
import { ServicesContext } from '../../../ui_common/state/services_context.tsx';
import { useViewState } from '../../../ui_common/state/use_view_state.tsx';
import { useInnerPage } from '../inner_page.tsx';
import type { InnerPage } from '../settings_page.ts';
import styles from './about_page.module.css';
import { AboutPageState } from './about_page.ts';

const Agreement = fetchedPage(async () => (await import('./legal_text.tsx')).Agreement);
const PrivacyPolicy = fetchedPage(async () => (await import('./legal_text.tsx')).PrivacyPolicy);
const LicensesPage = fetchedPage(async () => (await import('./licenses_page.tsx')).LicensesPage);

const texts: readonly (InnerPage & { readonly icon: ReactNode })[] = [
  { title: '用户协议', icon: <DescriptionOutlined />, content: () => <Agreement /> },
  { title: '隐私政策', icon: <PrivacyTipOutlined />, content: () => <PrivacyPolicy /> },
  { title: '开源许可', icon: <CodeRounded />, content: () => <LicensesPage /> },
];

/** 关于软件 */
export function AboutPage() {
  const open = useInnerPage();
  const state = useViewState(AboutPageState, { services: useContext(ServicesContext) });
  return (
    <>
      <header className={styles.head}>
        <img src={logo} alt="" />
        <h2>Corvel日历</h2>
        {state.canCheck ? (
          <Button size="small" loading={state.isChecking} onClick={() => state.checkForUpgrade()}>
            版本 {appVersion}
          </Button>
        ) : (
          <p>版本 {appVersion}</p>
        )}
      </header>
      <SettingsGroup>
        {texts.map(({ icon, ...page }) => (
          <SettingsRow key={page.title} icon={icon} title={page.title} onClick={() => open(page)} />
        ))}
      </SettingsGroup>
      <p className={styles.rights}>© Corvel日历保留所有权利</p>
    </>
  );
}
