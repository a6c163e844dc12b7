import logo from '../../../../assets/images/logo.svg?url';
import packageInfo from '../../../../package.json';
import { isJsonObject } from '../../../base/text/json_object.ts';
import { readText } from '../../../base/text/stored_values.ts';
import { fetchedPage } from '../../../ui_common/pages/fetched_page.tsx';
import { SettingsGroup } from '../../../ui_common/rows/settings_group.tsx';
import { SettingsRow } from '../../../ui_common/rows/settings_row.tsx';
import { useInnerPage } from '../inner_page.tsx';
import type { InnerPage } from '../settings_page.ts';
import styles from './about_page.module.css';

const version = isJsonObject(packageInfo) ? readText(packageInfo.version) : null;

const Agreement = fetchedPage(async () => (await import('./legal_text.tsx')).Agreement);
const PrivacyPolicy = fetchedPage(async () => (await import('./legal_text.tsx')).PrivacyPolicy);
const LicensesPage = fetchedPage(async () => (await import('./licenses_page.tsx')).LicensesPage);

const texts: readonly InnerPage[] = [
  { title: '用户协议', content: () => <Agreement /> },
  { title: '隐私政策', content: () => <PrivacyPolicy /> },
  { title: '开源许可', content: () => <LicensesPage /> },
];

/** 关于软件 */
export function AboutPage() {
  const open = useInnerPage();
  return (
    <>
      <header className={styles.head}>
        <img src={logo} alt="" />
        <h2>Corvel日历</h2>
        <p>版本 {version}</p>
      </header>
      <SettingsGroup>
        {texts.map(page => (
          <SettingsRow key={page.title} title={page.title} onClick={() => open(page)} />
        ))}
      </SettingsGroup>
    </>
  );
}
