/*
 * Draws four coloured sections in a fixed order and fills them with the quadrants of the content.
 * Colours and data are matched by place alone: the first pair of `looks` belongs to
 * `quadrants[0]`, and so on, so reordering one without the other would give a quadrant the wrong
 * colours.
 */
import CheckBoxOutlineBlankRounded from '@mui/icons-material/CheckBoxOutlineBlankRounded';
import type { CSSProperties } from 'react';
import { Press } from '../parts/press.tsx';
import type { WidgetProps, WidgetQuadrant } from '../widget_content.ts';
import styles from './quadrants_widget.module.css';

/** The background of each quadrant of 待办四象限, and the colour of its title. */
const looks = [
  ['#fde9e8', '#d84040'],
  ['#faf3e8', '#cb8a00'],
  ['#e9f4ff', '#1976d2'],
  ['#f0f6f9', '#59626d'],
] as const;

export function QuadrantsWidget({ content: { quadrants } }: WidgetProps<'todo'>) {
  return (
    <div className={styles.quadrants}>
      {looks.map(([ground, accent], place) => {
        // With fewer than four quadrants this is undefined, and the section keeps its background
        // with nothing in it. A fifth would not be drawn.
        const quadrant = quadrants[place];
        return (
          <section key={accent} style={{ '--ground': ground, '--accent': accent } as CSSProperties}>
            {quadrant && <Quadrant {...quadrant} />}
          </section>
        );
      })}
    </div>
  );
}

function Quadrant({ title, todos }: WidgetQuadrant) {
  return (
    <>
      <Press className={styles.title} target={{ type: 'todo' }}>
        {title}
      </Press>
      {todos.length === 0 && <p className={styles.empty}>暂无任务</p>}
      <ul className={styles.todos}>
        {todos.map(todo => (
          <li key={todo.key}>
            <Press className={styles.todo} target={todo.target}>
              <CheckBoxOutlineBlankRounded className={styles.box} />
              <span className={styles.texts}>
                <span>{todo.title}</span>
                {todo.time && <span className={styles.due}>{todo.time}</span>}
              </span>
            </Press>
          </li>
        ))}
      </ul>
    </>
  );
}
