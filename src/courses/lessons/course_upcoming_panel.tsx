/*
 * Shows the next lesson above a list of courses. The two halves are fed separately: the lesson is
 * searched through lessonsBetween at the present time of the term, while the list draws the
 * courses it is given. Clicking the lesson opens it, and clicking a course edits it where editing
 * is offered.
 */
import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import { RowList } from '../../ui_common/lists/row_list.tsx';
import { cssColor } from '../../ui_common/look/color.ts';
import { RowButton } from '../../ui_common/rows/row_button.tsx';
import type { Course } from '../data/course.ts';
import type { Timetable } from '../data/timetable.ts';
import { CourseNextLessonCard } from './course_next_lesson_card.tsx';
import styles from './course_upcoming_panel.module.css';
import type { CourseDisplay, LessonActions } from './lesson_actions.ts';
import { type LessonsBetween, nextLesson } from './next_lesson.ts';
import { useTermTime } from './use_term_time.tsx';

interface CourseUpcomingPanelProps {
  readonly term: Timetable;
  /** Gives the lessons among which the panel finds the next one, by itself as time goes on. */
  readonly lessonsBetween: LessonsBetween;
  /**
   * Drawn in the given order. Courses that are not enabled stay in the list and in the count.
   */
  readonly courses: readonly Course[];
  readonly display: CourseDisplay;
  /**
   * Opening is required, editing is not; without it the rows are plain text.
   */
  readonly actions: Pick<LessonActions, 'open' | 'edit'>;
}

/** Beside the week on wide windows: the next lesson, and the courses of the term. */
export function CourseUpcomingPanel(props: CourseUpcomingPanelProps) {
  const { term, lessonsBetween, courses, display, actions } = props;
  // One value serves both the search and the countdown on the card, so they cannot disagree about
  // the time.
  const now = useTermTime(term);
  // The same 7 stands in the text for an empty result, so both have to be changed together.
  const lesson = nextLesson(lessonsBetween, now, 7);
  return (
    <aside className={styles.panel} aria-label="课程概览">
      <h2 className={styles.title}>下一节课</h2>
      {lesson ? (
        <CourseNextLessonCard lesson={lesson} now={now} display={display} onOpen={actions.open} />
      ) : (
        <p className={styles.none}>未来 7 天暂无课程</p>
      )}
      <h2 className={`${styles.title} ${styles.courses}`}>
        课程管理
        <span className={styles.count}>{courses.length} 门</span>
      </h2>
      <RowList className={styles.list}>
        {courses.map(course => (
          <CourseRow key={course.uuid} course={course} display={display} onEdit={actions.edit} />
        ))}
      </RowList>
    </aside>
  );
}

interface CourseRowProps {
  readonly course: Course;
  readonly display: CourseDisplay;
  /**
   * Has to be passed, but may be undefined, as its type is taken from an optional member.
   */
  readonly onEdit: LessonActions['edit'];
}

function CourseRow({ course, display, onEdit }: CourseRowProps) {
  const { name, teacher, meetings, enabled, colorValue } = course;
  // Made once for both forms of the row. A course with 7 meetings and a visible teacher reads "7
  // 个时段 · 王老师"; one that is not enabled has 已停课 in place of the number. A hidden or empty teacher
  // takes its dot along.
  const texts = (
    <>
      <span className={styles.name}>{name}</span>
      <span className={styles.about}>
        {enabled ? `${meetings.length} 个时段` : '已停课'}
        {display.showTeacher && teacher && ` · ${teacher}`}
      </span>
    </>
  );
  // The chevron appears only with the button, so a row that cannot be edited does not look as if
  // it led somewhere.
  return (
    <li className={styles.course} data-row={course.uuid}>
      <span className={styles.bar} style={{ background: cssColor(colorValue) }} />
      {onEdit ? (
        <>
          <RowButton className={styles.texts} onClick={() => onEdit(course)}>
            {texts}
          </RowButton>
          <ChevronRightRounded className={styles.chevron} />
        </>
      ) : (
        <div className={styles.texts}>{texts}</div>
      )}
    </li>
  );
}
