import type { RegisteredTab } from '../../ui_common/pages/registered_page.tsx';
import { fetchSettingsPage, SettingsPage } from './settings.page.tsx';

export const tab: RegisteredTab = { id: 'settings', Page: SettingsPage, fetchPage: fetchSettingsPage };
