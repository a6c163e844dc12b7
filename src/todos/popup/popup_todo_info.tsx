import CheckCircleOutlineRounded from '@mui/icons-material/CheckCircleOutlineRounded';
import ChecklistRounded from '@mui/icons-material/ChecklistRounded';
import DragIndicatorRounded from '@mui/icons-material/DragIndicatorRounded';
import FormatListBulletedRounded from '@mui/icons-material/FormatListBulletedRounded';
import LocalOfferOutlined from '@mui/icons-material/LocalOfferOutlined';
import RadioButtonUncheckedRounded from '@mui/icons-material/RadioButtonUncheckedRounded';
import { useContext } from 'react';
import { priorityColor } from '../../events/range/view_entry.ts';
import { PillBadge } from '../../ui_common/cards/pill_badge.tsx';
import { isEnter } from '../../ui_common/keyboard/enter_key.ts';
import { cssColor } from '../../ui_common/look/color.ts';
import { DetailRow } from '../../ui_common/rows/detail_row.tsx';
import { useDragToSort } from '../../ui_common/sorting/use_drag_to_sort.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { runTaskBreakdown } from '../breakdown/task_breakdown.ts';
import { TaskBreakdownButton, useTaskBreakdown } from '../breakdown/task_breakdown_button.tsx';
import { TrackerLinkLine } from '../link/tracker_link_row.tsx';
import { priorityIcon } from '../priority/show_priority_popup.tsx';
import { priorityLabels } from '../store/priority_labels.ts';
import styles from './popup_todo_info.module.css';
import { type PopupTodoInfoProps, PopupTodoInfoState } from './popup_todo_info.ts';

/** The rows that only todos have in the panel of an item. */
export function PopupTodoInfo(props: PopupTodoInfoProps) {
  const services = useContext(ServicesContext);
  const info = useViewState(PopupTodoInfoState, { ...props, services });
  const { todo, listName, tags } = info;
  const hasBreakdown = useTaskBreakdown();
  const PriorityIcon = priorityIcon(todo.priority);
  return (
    <>
      <DetailRow icon={<PriorityIcon style={{ color: cssColor(priorityColor(todo.priority)) }} />}>
        {new Map(priorityLabels).get(todo.priority)}
      </DetailRow>
      {listName && <DetailRow icon={<FormatListBulletedRounded titleAccess="清单" />}>{listName}</DetailRow>}
      {tags.length > 0 && (
        <DetailRow icon={<LocalOfferOutlined titleAccess="标签" />}>
          <span className={styles.tags}>
            {tags.map(tag => (
              <PillBadge key={tag.id} text={tag.name} color={tag.color} />
            ))}
          </span>
        </DetailRow>
      )}
      {todo.trackingLink && <TrackerLinkLine link={todo.trackingLink} />}
      {info.checklist.length > 0 && (
        <DetailRow icon={<ChecklistRounded titleAccess="子任务" />}>
          <Checklist info={info} />
        </DetailRow>
      )}
      {info.canBreakDown && hasBreakdown && (
        <DetailRow icon={<ChecklistRounded />}>
          <TaskBreakdownButton onClick={() => runTaskBreakdown(services, todo, { isNew: false })} />
        </DetailRow>
      )}
    </>
  );
}

function Checklist({ info }: { readonly info: PopupTodoInfoState }) {
  const { todo, checklist, editedPlace } = info;
  const { isCompleted: isReadOnly } = info.props;
  const drag = useDragToSort((from, to) => info.move(from, to));
  const color = cssColor(priorityColor(todo.priority));
  return (
    <ul className={styles.checklist} aria-label="子任务">
      {checklist.map(({ content, isCompleted }, place) => {
        const Icon = isCompleted ? CheckCircleOutlineRounded : RadioButtonUncheckedRounded;
        return (
          <li
            // The key is the place, since several may have the same text. The field stays while others come and go
            // before it.
            key={place === editedPlace ? 'edited' : place}
            className={styles.entry}
          >
            {/* biome-ignore lint/a11y/useSemanticElements: the browser's own box cannot be drawn as a circle. */}
            <button
              type="button"
              role="checkbox"
              className={styles.tick}
              aria-checked={isCompleted}
              aria-label={content}
              disabled={isReadOnly}
              style={{ color }}
              onClick={() => info.toggle(place)}
            >
              <Icon fontSize="inherit" />
            </button>
            {place === editedPlace ? (
              <input
                // biome-ignore lint/a11y/noAutofocus: it takes the place of the text that was pressed.
                autoFocus
                className={styles.field}
                aria-label="子任务内容"
                defaultValue={content}
                onBlur={event => info.endEdit(event.currentTarget.value)}
                onKeyDown={event => {
                  if (isEnter(event)) void info.endEdit(event.currentTarget.value);
                  if (event.key !== 'Escape') return;
                  // The panel would close as well.
                  event.stopPropagation();
                  void info.endEdit();
                }}
              />
            ) : (
              <button
                type="button"
                className={`${styles.text} ${isCompleted ? styles.done : ''}`}
                disabled={isReadOnly}
                onClick={() => info.edit(place)}
              >
                {content}
              </button>
            )}
            {!isReadOnly && checklist.length > 1 && (
              <button type="button" className={styles.handle} aria-label="拖动排序" {...drag}>
                <DragIndicatorRounded fontSize="inherit" />
              </button>
            )}
          </li>
        );
      })}
    </ul>
  );
}
