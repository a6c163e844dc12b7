import { useCourseColors } from '../lessons/use_course_colors.tsx';
import type { LessonProps } from './grid_props.ts';
import styles from './resting_lesson.module.css';

interface RestingLessonProps extends Pick<LessonProps, 'lesson' | 'actions'> {
  /** When it would be held, where its place does not say it. */
  readonly when?: string;
}

/** A lesson that is not held because its day is off. Schools make up for some of them: a press moves it. */
export function RestingLesson({ lesson, actions: { adjust }, when }: RestingLessonProps) {
  const { name, colorValue } = lesson.course;
  return (
    <button
      type="button"
      tabIndex={-1}
      className={styles.lesson}
      style={useCourseColors(colorValue, 0.04)}
      disabled={!adjust}
      onClick={() => adjust?.(lesson)}
    >
      <span>{when ? `${when} ${name}` : name}</span>
      <small>放假{adjust && '，可调课'}</small>
    </button>
  );
}
