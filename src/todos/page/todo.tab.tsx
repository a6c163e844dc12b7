import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import type { RegisteredTab } from '../../ui_common/pages/registered_page.tsx';
import { createTodoFor } from './create_todo.ts';

const fetchPage = async () => (await import('./todo_page.tsx')).TodoPage;

export const tab: RegisteredTab = {
  id: 'todo',
  Page: fetchedPage(fetchPage),
  fetchPage,
  searchHint: '搜索待办',
  create: createTodoFor,
};
