import CheckRounded from '@mui/icons-material/CheckRounded';
import CloseRounded from '@mui/icons-material/CloseRounded';
import ContentCopyRounded from '@mui/icons-material/ContentCopyRounded';
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import DriveFileMoveOutlined from '@mui/icons-material/DriveFileMoveOutlined';
import FileUploadOutlined from '@mui/icons-material/FileUploadOutlined';
import FlagOutlined from '@mui/icons-material/FlagOutlined';
import LabelOutlined from '@mui/icons-material/LabelOutlined';
import RemoveRounded from '@mui/icons-material/RemoveRounded';
import { useContext } from 'react';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { ScrollEdgeRow } from '../../ui_common/segments/scroll_edge_row.tsx';
import { useSelectionKeys } from '../../ui_common/selection/use_selection_keys.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import {
  type BatchAction,
  batchCopyTitles,
  batchDeleteTodos,
  batchEditTags,
  batchMoveToList,
  batchSetPriority,
} from './change_many.tsx';
import styles from './multi_select_bar.module.css';
import { exportTodosCsv } from './todo_files.ts';
import type { TodoSelection } from './todo_selection.ts';

interface MultiSelectAction {
  readonly label: string;
  readonly icon: typeof LabelOutlined;
  readonly run: BatchAction;
}

/**
 * The buttons stand in this order, and the label doubles as the React key, so no two entries may
 * share one. exportTodosCsv fits in because it takes the same first two arguments, ignores the
 * button and answers with a boolean.
 */
const actions: readonly MultiSelectAction[] = [
  { label: '复制', icon: ContentCopyRounded, run: batchCopyTitles },
  { label: '移动', icon: DriveFileMoveOutlined, run: batchMoveToList },
  { label: '标签', icon: LabelOutlined, run: batchEditTags },
  { label: '优先级', icon: FlagOutlined, run: batchSetPriority },
  { label: '导出', icon: FileUploadOutlined, run: exportTodosCsv },
  { label: '删除', icon: DeleteOutlineRounded, run: batchDeleteTodos },
];

interface MultiSelectBarProps {
  readonly selection: TodoSelection;
  /** All todos that the page shows. */
  readonly todos: readonly TodoItem[];
}

/** The bar with what can be done with the chosen todos. */
export function MultiSelectBar({ selection, todos }: MultiSelectBarProps) {
  const services = useContext(ServicesContext);
  // Follows the order of the page, not that of choosing, and leaves out ids that are not shown.
  // While the selection is null, the list is empty.
  const chosen = todos.filter(({ id }) => selection.value?.has(id));
  const isAll = chosen.length === todos.length && todos.length > 0;
  useSelectionKeys({
    // toggleAll clears a selection that is already full, so the key does nothing then. The
    // checkbox calls it directly and does clear.
    onSelectAll: () => !isAll && selection.toggleAll(todos),
    onEnd: () => selection.end(),
  });

  async function run(action: BatchAction, button: HTMLElement): Promise<void> {
    // The length is tested first, so an action does not start with an empty list.
    if (chosen.length > 0 && (await action(services, chosen, button))) selection.end();
  }

  return (
    <div className={styles.place}>
      <div role="toolbar" aria-label="批量管理" className={styles.bar}>
        {/* biome-ignore lint/a11y/useSemanticElements: the browser's own box has no counter in it. */}
        <button
          type="button"
          role="checkbox"
          aria-checked={isAll || (chosen.length > 0 && 'mixed')}
          aria-label={`全选，已选 ${chosen.length}/${todos.length}`}
          className={styles.all}
          onClick={() => selection.toggleAll(todos)}
        >
          <span className={styles.box}>
            {isAll ? <CheckRounded /> : chosen.length > 0 && <RemoveRounded />}
          </span>
          {chosen.length}/{todos.length}
        </button>
        <div className={styles.actions}>
          <ScrollEdgeRow>
            {actions.map(({ label, icon: Icon, run: action }) => (
              <button
                key={label}
                type="button"
                className={`${styles.action} ${action === batchDeleteTodos ? styles.delete : ''}`}
                onClick={event => run(action, event.currentTarget)}
              >
                <Icon />
                {label}
              </button>
            ))}
          </ScrollEdgeRow>
        </div>
        <CvAppBarActionButton
          icon={<CloseRounded />}
          tooltip="退出多选"
          density="compact"
          onClick={() => selection.end()}
        />
      </div>
    </div>
  );
}
