import ArrowBackRounded from '@mui/icons-material/ArrowBackRounded';
import ChecklistRounded from '@mui/icons-material/ChecklistRounded';
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import EditOutlined from '@mui/icons-material/EditOutlined';
import NotificationsNoneRounded from '@mui/icons-material/NotificationsNoneRounded';
import ShareOutlined from '@mui/icons-material/ShareOutlined';
import StarBorderRounded from '@mui/icons-material/StarBorderRounded';
import StarRounded from '@mui/icons-material/StarRounded';
import { useContext } from 'react';
import { editOwnReminders } from '../../reminders/settings/edit_read_only_reminders.tsx';
import { TaskBreakdownButton, useTaskBreakdown } from '../../todos/breakdown/task_breakdown_button.tsx';
import { PopupTodoInfo } from '../../todos/popup/popup_todo_info.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { DetailRow } from '../../ui_common/rows/detail_row.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import styles from './item_panel.module.css';
import { type ItemPanelProps, ItemPanelState } from './item_panel.ts';
import { PopupEventInfo } from './popup_event_info.tsx';

interface ItemPanelViewProps extends ItemPanelProps {
  /** Whether the panel has a button that closes it, where a press beside it does not. */
  readonly hasBackButton?: boolean | undefined;
}

/** An item to read, with what can be done with it. */
export function ItemPanel({ item, onClose, hasBackButton = false }: ItemPanelViewProps) {
  const services = useContext(ServicesContext);
  const panel = useViewState(ItemPanelState, { services, item, onClose });
  const { info, todo, rights } = panel;
  // This hook has to stay above the early return: React needs the same hooks in the same order on
  // each render.
  const hasBreakdown = useTaskBreakdown();
  // Null only until the item has been found for the first time. After that the state keeps what it
  // found last, so the panel does not go blank while it checks whether the item is gone.
  if (!info) return null;

  // Each place holds a button or a falsy value, and the filter drops the latter, so that
  // actions.length tells whether the bar has anything to show.
  const actions = [
    todo && (
      <CvAppBarActionButton
        key="star"
        tooltip={todo.star ? '取消星标' : '标记星标'}
        icon={todo.star ? <StarRounded className={styles.starred} /> : <StarBorderRounded />}
        onClick={() => panel.toggleStar()}
      />
    ),
    rights?.canShare && (
      <CvAppBarActionButton
        key="share"
        tooltip="分享"
        icon={<ShareOutlined />}
        onClick={() => panel.share()}
      />
    ),
    rights?.reminders && (
      <CvAppBarActionButton
        key="reminders"
        tooltip={rights.reminders}
        icon={<NotificationsNoneRounded />}
        onClick={() => {
          // Closes first, as edit() and share() do, so that the reminders do not open over this
          // panel. The item and title come from this render and outlast it.
          onClose();
          void editOwnReminders(services, { ...item, title: info.title });
        }}
      />
    ),
    rights?.canEdit && (
      <CvAppBarActionButton key="edit" tooltip="编辑" icon={<EditOutlined />} onClick={() => panel.edit()} />
    ),
    rights?.canDelete && (
      <CvAppBarActionButton
        key="delete"
        tooltip="删除"
        icon={<DeleteOutlineRounded className={styles.delete} />}
        onClick={() => panel.remove()}
      />
    ),
  ].filter(Boolean);
  return (
    <article className={styles.panel} aria-label={info.title}>
      {(hasBackButton || actions.length > 0) && (
        <header className={styles.bar}>
          {hasBackButton && (
            <CvAppBarActionButton tooltip="返回" icon={<ArrowBackRounded />} onClick={onClose} />
          )}
          <div className={styles.actions}>{actions}</div>
        </header>
      )}
      <PopupEventInfo info={info} item={item} onCopy={text => panel.copy(text)}>
        {todo && <PopupTodoInfo todo={todo} isCompleted={info.isCompleted} />}
        {panel.canBecomeTodo && hasBreakdown && (
          <DetailRow icon={<ChecklistRounded />}>
            <TaskBreakdownButton
              label="转成待办任务并智能分解任务"
              onClick={() => panel.convertEventToTodoWithBreakdown()}
            />
          </DetailRow>
        )}
      </PopupEventInfo>
    </article>
  );
}
