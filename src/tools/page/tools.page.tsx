import { toolsPageKey } from '../../app_state/main_pages.ts';
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import { registerPage } from '../../ui_common/pages/registered_page.tsx';

const Tools = fetchedPage(async () => (await import('./tools_page.tsx')).ToolsPage);

export const pages = [registerPage(toolsPageKey, { title: '工具箱', width: 480, height: 560, Page: Tools })];
