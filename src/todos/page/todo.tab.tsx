import type { RegisteredTab } from '../../ui_common/pages/registered_page.tsx';
import { useFetched } from '../../ui_common/state/use_fetched.tsx';
import { createTodoFor } from './create_todo.ts';

const fetchPage = async () => (await import('./todo_page.tsx')).TodoPage;

function TodoTab() {
  const Page = useFetched(fetchPage, true);
  return Page && <Page />;
}

export const tab: RegisteredTab = { id: 'todo', Page: TodoTab, fetchPage, create: createTodoFor };
