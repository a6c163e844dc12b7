import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import CircularProgress from '@mui/material/CircularProgress';
import { CardShell } from '../../ui_common/cards/card_shell.tsx';
import { RowButton } from '../../ui_common/rows/row_button.tsx';
import type { Timetable } from '../data/timetable.ts';
import styles from './course_now_next_card.module.css';
import type { CourseDisplay, LessonActions } from './lesson_actions.ts';
import { lessonDetails, lessonTimeText } from './lesson_texts.ts';
import { describeNextLessonWhen, type LessonsBetween, nextLesson } from './next_lesson.ts';
import { useTermTime } from './use_term_time.tsx';

interface CourseNowNextCardProps {
  readonly term: Timetable;
  /** The number of the week that is shown. */
  readonly weekNumber: number;
  readonly weekLessonCount: number;
  /** Gives the lessons among which the card finds that of this moment or the next one, by itself as time goes on. */
  readonly lessonsBetween: LessonsBetween;
  readonly display: CourseDisplay;
  readonly onOpen: LessonActions['open'];
}

/** How far the term has come, and the lesson that is held now or comes next. */
export function CourseNowNextCard(props: CourseNowNextCardProps) {
  const { term, weekNumber, weekLessonCount, lessonsBetween, display, onOpen } = props;
  const now = useTermTime(term);
  const lesson = nextLesson(lessonsBetween, now, 14);
  return (
    <CardShell className={styles.card}>
      <WeekRing week={weekNumber} totalWeeks={term.totalWeeks} />
      {lesson ? (
        <>
          <RowButton className={styles.lesson} onClick={() => onOpen(lesson)}>
            <span className={styles.status}>{statusText(describeNextLessonWhen(lesson, now))}</span>
            <span className={styles.headline}>{lesson.course.name}</span>
            <span className={styles.detail}>
              {[lessonTimeText(lesson), ...lessonDetails(lesson, display)].join(' · ')}
            </span>
            {display.showNotes && lesson.course.notes && (
              <span className={styles.detail}>{lesson.course.notes}</span>
            )}
          </RowButton>
          <ChevronRightRounded className={styles.chevron} />
        </>
      ) : (
        <div className={styles.free}>
          <span className={styles.status}>接下来没有课程</span>
          <span className={styles.headline}>本周共有 {weekLessonCount} 门课</span>
          <span className={styles.detail}>享受一段自由时间</span>
        </div>
      )}
    </CardShell>
  );
}

function statusText(when: string): string {
  return when === '正在上课' ? when : `下一节 · ${when}`;
}

interface WeekRingProps {
  readonly week: number;
  readonly totalWeeks: number;
}

/** A ring that fills as the term goes on. It is empty for weeks that lie outside the term. */
function WeekRing({ week, totalWeeks }: WeekRingProps) {
  const isInTerm = week >= 1 && week <= totalWeeks;
  return (
    <div className={styles.ring}>
      <CircularProgress
        variant="determinate"
        enableTrackSlot
        value={isInTerm ? (week / totalWeeks) * 100 : 0}
        size={54}
        thickness={4}
        aria-label="学期进度"
      />
      <span className={styles.week}>
        <strong>{isInTerm ? week : '—'}</strong>
        {isInTerm ? `/ ${totalWeeks}` : '周'}
      </span>
    </div>
  );
}
