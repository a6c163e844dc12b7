import CalendarTodayOutlined from '@mui/icons-material/CalendarTodayOutlined';
import LabelOutlined from '@mui/icons-material/LabelOutlined';
import RadioButtonUncheckedRounded from '@mui/icons-material/RadioButtonUncheckedRounded';
import StarRounded from '@mui/icons-material/StarRounded';
import StickyNote2Outlined from '@mui/icons-material/StickyNote2Outlined';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { priorityColor } from '../../events/range/view_entry.ts';
import { cssColor } from '../../ui_common/look/color.ts';
import { HighlightedText } from '../../ui_common/rows/highlighted_text.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { todoManagerKey } from '../changes/todo_manager.ts';
import { todoPlaceOf } from '../store/todo_places.ts';
import styles from './todo_drag_card.module.css';

interface TodoDragCardProps {
  readonly todo: TodoItem;
  readonly query: string;
}

/** A todo while it is dragged, with what matters for where it belongs. */
export function TodoDragCard({ todo, query }: TodoDragCardProps) {
  const { title, priority, star, tagIds, description } = todo;
  const { localStart } = todoPlaceOf(todo, useService(todoManagerKey).nextOccurrence);
  // Each fact is left out when there is nothing to tell. The number of tags is compared with 0
  // because React would draw a bare 0 as text, and a description of nothing but blanks does not
  // count as a note.
  return (
    <div className={styles.card}>
      <RadioButtonUncheckedRounded
        className={styles.circle}
        style={{ color: cssColor(priorityColor(priority)) }}
      />
      <span className={styles.title}>
        <HighlightedText text={title} query={query} />
      </span>
      {star && <StarRounded className={styles.star} />}
      <span className={styles.facts}>
        {localStart && (
          <span>
            <CalendarTodayOutlined fontSize="inherit" />
            {localStart.month}月{localStart.day}日
          </span>
        )}
        {tagIds.length > 0 && (
          <span>
            <LabelOutlined fontSize="inherit" />
            {tagIds.length} 个标签
          </span>
        )}
        {description?.trim() && (
          <span>
            <StickyNote2Outlined fontSize="inherit" />
            备注
          </span>
        )}
      </span>
    </div>
  );
}
