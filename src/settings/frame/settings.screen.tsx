import type { SettingsSectionKey } from '../../app_state/main_pages.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { SettingsPage } from './settings_page.tsx';
import { settingsSections } from './settings_sections.tsx';

const page = (section?: SettingsSectionKey) => () => (
  <main style={{ height: '100dvh' }}>
    <SettingsPage input={section} />
  </main>
);

const shown = settingsSections.filter(({ needsAccounts }) => !needsAccounts);

export const screen: RegisteredScreen = {
  title: '设置',
  views: {
    列表: page(),
    ...Object.fromEntries(shown.map(({ key, title }) => [title, page(key)])),
  },
};
