/*
 * Draws the timetable of a term in one of three layouts, chosen by size: today's lessons, one day
 * that can be turned, or a whole week that can be turned. All of them filter the same
 * `timetable.lessons` by day number. The turning layouts keep only an offset from today, in days
 * or weeks, and work out the shown day or week from it on each render. Without lessons, a single
 * button to the course page takes the place of the layout.
 */
import SchoolOutlined from '@mui/icons-material/SchoolOutlined';
import type { ReactNode } from 'react';
import { DateTime } from '../../../../base/time/date_time.ts';
import { monthDayText } from '../../../../calendar_core/days/date_texts.ts';
import { relativeDayWord } from '../../../../calendar_core/days/relative_day_word.ts';
import { weekdayLabel } from '../../../../calendar_core/days/weeks.ts';
import { weekRangeText } from '../../../../courses/page/week_texts.ts';
import { Press } from '../parts/press.tsx';
import { TodayBlock } from '../parts/today_block.tsx';
import { TurnHead } from '../parts/turn_head.tsx';
import { useTurns } from '../parts/use_turns.tsx';
import { WidgetRowList } from '../parts/widget_row_list.tsx';
import type { WidgetProps, WidgetTimetable } from '../widget_content.ts';
import styles from './course_widget.module.css';
import { LessonRow } from './lesson_row.tsx';
import { WeekOfLessons } from './week_of_lessons.tsx';

/** 课程表: the lessons of a day, or of a week. */
export function CourseWidget({ content: { today, timetable }, size }: WidgetProps<'course'>) {
  // Two cases share this view but not its text: no timetable at all, and a timetable that has no
  // lessons yet.
  if (!timetable || timetable.lessons.length === 0) {
    return (
      <Press target={{ type: 'course' }} className={styles.none}>
        <SchoolOutlined className={styles.icon} />
        {timetable ? '暂无课程' : '暂无课程表'}
      </Press>
    );
  }
  if (size === 'small') {
    // The small size always shows today, so its head has no controls for turning.
    return (
      <div className={styles.column}>
        <Head title={`今天 · ${weekdayLabel(DateTime.ofEpochDay(today).weekday, '周')}`} />
        <Lessons timetable={timetable} day={today} isShort />
      </div>
    );
  }
  return size === 'medium' ? (
    <OneDay today={today} timetable={timetable} />
  ) : (
    <OneWeek today={today} timetable={timetable} showsPlaces={size === 'extraLarge'} />
  );
}

interface TermProps {
  /** Today, as `epochDay`. */
  readonly today: number;
  readonly timetable: WidgetTimetable;
}

/**
 * One day beside its lessons. `turns` counts days from today, negative for the past.
 */
function OneDay({ today, timetable }: TermProps) {
  const [turns, setTurns] = useTurns(today);
  const day = today + turns;
  // Up to two days either way get a word relative to today; from the third on, the date is
  // clearer. So 2 gives a word and -3 gives a month and day.
  const word = Math.abs(turns) < 3 ? relativeDayWord(turns) : monthDayText(DateTime.ofEpochDay(day));
  return (
    <div className={styles.column}>
      <Head title="课程表">
        <TurnHead
          text={word}
          unit="一天"
          onTurn={step => setTurns(turns + step)}
          onToday={() => setTurns(0)}
        />
      </Head>
      <div className={styles.halves}>
        <TodayBlock day={day} fontSize={46} />
        <div className={styles.day}>
          <Lessons timetable={timetable} day={day} />
        </div>
      </div>
    </div>
  );
}

/**
 * One week of the term. `turns` counts weeks from the one that holds today, or from the nearest
 * end of the term.
 */
function OneWeek({ today, timetable, showsPlaces }: TermProps & { readonly showsPlaces: boolean }) {
  const { firstWeekStart, weekCount, hasWeekNumbers } = timetable;
  const [turns, setTurns] = useTurns(today);
  // Weeks count from 0, so in a term of 20 the last is 19.
  const withinTerm = (week: number) => Math.min(Math.max(week, 0), weekCount - 1);
  // With today 16 days after the start, 16 / 7 rounds down to week 2, the third. Three days before
  // the start gives -1, which becomes 0, so the first week shows before the term begins.
  const ofToday = withinTerm(Math.floor((today - firstWeekStart) / 7));
  // Clamped here and again in `onTurn`. With today in week 2 of 20, a step past week 19 stores 19
  // - 2 = 17, not 18. The offset never runs beyond the end, and the first step back moves at once.
  const week = withinTerm(ofToday + turns);
  const firstDay = firstWeekStart + 7 * week;
  return (
    <div className={styles.column}>
      <Head title="课程表">
        <TurnHead
          text={hasWeekNumbers ? `第${week + 1}周` : weekRangeText(DateTime.ofEpochDay(firstDay))}
          unit="一周"
          onTurn={step => setTurns(withinTerm(week + step) - ofToday)}
          onToday={() => setTurns(0)}
        />
      </Head>
      <WeekOfLessons {...{ today, timetable, showsPlaces, firstDay }} />
    </div>
  );
}

/**
 * The title opens the course page. Controls for turning come in as children and stand outside that
 * button, so pressing them doesn't open the page.
 */
function Head({ title, children }: { readonly title: string; readonly children?: ReactNode }) {
  return (
    <header className={styles.head}>
      <SchoolOutlined className={styles.icon} />
      <Press target={{ type: 'course' }} className={styles.title}>
        {title}
      </Press>
      {children}
    </header>
  );
}

interface LessonsProps {
  readonly timetable: WidgetTimetable;
  /**
   * The day as `epochDay`, compared directly with `lesson.day`.
   */
  readonly day: number;
  readonly isShort?: boolean;
}

function Lessons({ timetable, day, isShort = false }: LessonsProps) {
  // Keeps the order of the timetable; nothing is sorted here. A day without lessons leaves the
  // list empty, and the row list gets the text 没有课程 for that case.
  const lessons = timetable.lessons.filter(lesson => lesson.day === day);
  return (
    <WidgetRowList rowHeight={23} gap={3} empty="没有课程" page="course">
      {lessons.map(lesson => (
        <li key={lesson.key}>
          <LessonRow lesson={lesson} isShort={isShort} />
        </li>
      ))}
    </WidgetRowList>
  );
}
