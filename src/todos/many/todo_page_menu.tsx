import BookmarkAddedOutlined from '@mui/icons-material/BookmarkAddedOutlined';
import ChecklistRounded from '@mui/icons-material/ChecklistRounded';
import FileDownloadOutlined from '@mui/icons-material/FileDownloadOutlined';
import FileUploadOutlined from '@mui/icons-material/FileUploadOutlined';
import MoreVertRounded from '@mui/icons-material/MoreVertRounded';
import { useContext } from 'react';
import type { Services } from '../../app_state/services.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { createTodoFromReminder } from '../page/create_todo.ts';
import { exportShownTodosCsv, importTodosCsv } from './todo_files.ts';
import type { TodoSelection } from './todo_selection.ts';

/** Menu entries that take what the page shows to a spreadsheet, and back. */
export function todoFileActions(services: Services, shown: () => readonly TodoItem[]) {
  // shown is called when the export entry runs, not when the menu is built, so the file holds what
  // the page shows at that time.
  return [
    { label: '导出待办', icon: FileUploadOutlined, value: () => exportShownTodosCsv(services, shown()) },
    { label: '导入待办', icon: FileDownloadOutlined, value: () => importTodosCsv(services) },
  ];
}

interface TodoPageMenuProps {
  readonly selection: TodoSelection;
  /** Gives the todos that the page shows at that moment. */
  readonly shown: () => readonly TodoItem[];
}

/** The menu with what the page can do with all of its todos. */
export function TodoPageMenu({ selection, shown }: TodoPageMenuProps) {
  const services = useContext(ServicesContext);

  async function openMenu(button: HTMLElement): Promise<void> {
    // begin without an id sets an empty set rather than null, so choosing is on with nothing
    // chosen yet.
    const entries = [
      { label: '常用提醒', icon: BookmarkAddedOutlined, value: () => createTodoFromReminder(services) },
      { label: '批量管理', icon: ChecklistRounded, value: () => selection.begin() },
      ...todoFileActions(services, shown),
    ];
    const run = await services.get(presenterKey).showAnchoredMenu([{ entries }], button, { width: 160 });
    // run is undefined when no entry was picked. Awaiting it keeps openMenu pending until an
    // asynchronous action, such as an import, has finished.
    await run?.();
  }

  return (
    <CvAppBarActionButton
      icon={<MoreVertRounded />}
      tooltip="更多操作"
      aria-haspopup="menu"
      density="compact"
      onClick={event => openMenu(event.currentTarget)}
    />
  );
}
