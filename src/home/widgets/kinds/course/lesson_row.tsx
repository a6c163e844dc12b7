/*
 * Draws one lesson as a pressable row with its title and time, which opens the target that the
 * lesson carries.
 */
import type { CSSProperties } from 'react';
import { cssColor } from '../../../../ui_common/look/color.ts';
import { Press } from '../parts/press.tsx';
import type { WidgetLesson } from '../widget_content.ts';
import styles from './lesson_row.module.css';

interface LessonRowProps {
  readonly lesson: WidgetLesson;
  /** Whether the time stands beside the name, not below it. */
  readonly isShort: boolean;
}

export function LessonRow({ lesson, isShort }: LessonRowProps) {
  const { title, time, color, target, isDimmed } = lesson;
  // Conditions that don't hold leave `false` or `undefined` here. `filter(Boolean)` removes them,
  // so neither word ends up in the class name.
  const names = [styles.lesson, isShort && styles.short, isDimmed && styles.dimmed];
  // The colour goes to the stylesheet as the variable `--item`, so the CSS decides where it is
  // used.
  return (
    <Press
      target={target}
      className={names.filter(Boolean).join(' ')}
      style={{ '--item': cssColor(color) } as CSSProperties}
    >
      <span className={styles.texts}>
        <b>{title}</b>
        <span className={styles.time}>{time}</span>
      </span>
    </Press>
  );
}
