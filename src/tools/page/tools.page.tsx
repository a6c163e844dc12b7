import { lazy } from 'react';
import { toolsPageKey } from '../../app_state/main_pages.ts';
import { registerPage, toolPageSize } from '../../ui_common/pages/registered_page.tsx';

const Tools = lazy(async () => ({ default: (await import('./tools_page.tsx')).ToolsPage }));

export const pages = [registerPage(toolsPageKey, { title: '工具箱', ...toolPageSize, Page: Tools })];
