/*
 * Puts the appearance page behind the tab `settings`.
 */
import type { RegisteredTab } from '../../ui_common/pages/registered_page.tsx';
import { AppearancePage } from './appearance.page.tsx';

export const tab: RegisteredTab = { id: 'settings', Page: AppearancePage };
