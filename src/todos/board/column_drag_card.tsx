import { priorityColor } from '../../events/range/view_entry.ts';
import { cssColor } from '../../ui_common/look/color.ts';
import { HighlightedText } from '../../ui_common/rows/highlighted_text.tsx';
import type { BoardColumn, BoardColumnSection } from './board_columns.ts';
import styles from './column_drag_card.module.css';

interface ColumnDragCardProps {
  readonly column: BoardColumn;
  readonly sections: readonly BoardColumnSection[];
  readonly query: string;
}

/** A column while it is dragged, with what comes first in it. */
export function ColumnDragCard({ column: { title, color, todos }, sections, query }: ColumnDragCardProps) {
  return (
    <div className={styles.card}>
      <p className={styles.head}>
        <span className={styles.dot} style={{ background: cssColor(color) }} />
        <span className={styles.title}>{title}</span>
        {todos.length}
      </p>
      {sections.length === 0 && <p className={styles.empty}>暂无任务</p>}
      {sections.slice(0, 2).map(section => (
        <div key={section.title}>
          {section.title !== '' && (
            <p className={styles.section}>
              {section.title} {section.todos.length}
            </p>
          )}
          {section.todos.slice(0, 2).map(todo => (
            <p key={todo.id} className={styles.todo}>
              <span className={styles.dot} style={{ background: cssColor(priorityColor(todo.priority)) }} />
              <span className={styles.todoTitle}>
                <HighlightedText text={todo.title} query={query} />
              </span>
            </p>
          ))}
        </div>
      ))}
    </div>
  );
}
