import SchoolOutlined from '@mui/icons-material/SchoolOutlined';
import { type ReactNode, useContext } from 'react';
import type { DateTime } from '../../../base/time/date_time.ts';
import { clockText, monthDayText, monthText } from '../../../calendar_core/days/date_texts.ts';
import { firstDayOfWeek, weekdayLabel } from '../../../calendar_core/days/weeks.ts';
import { LunarDate } from '../../../calendar_core/lunar/lunar_date.ts';
import { courseManagerKey } from '../../../courses/data/course_manager.ts';
import type { Timetable } from '../../../courses/data/timetable.ts';
import type { LessonsBetween } from '../../../courses/lessons/next_lesson.ts';
import { useCourseColors } from '../../../courses/lessons/use_course_colors.tsx';
import type { CourseOccurrence } from '../../../courses/lessons_of_days/course_occurrence.ts';
import { termLessonsKey } from '../../../courses/lessons_of_days/term_lessons.ts';
import { EmptyState } from '../../../ui_common/cards/empty_state.tsx';
import { ServicesContext } from '../../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../../ui_common/state/use_notifier.tsx';
import type { CardProps } from '../card_props.ts';
import { comingLessons, lessonTimesOnCard, slotsOfWeek } from './course_of_day.ts';
import styles from './course_of_day_card.module.css';
import { PressedCard } from './pressed_card.tsx';
import { useCardTime } from './use_card_time.tsx';

interface LayoutProps {
  readonly terms: readonly [Timetable, ...Timetable[]];
  readonly lessonsBetween: LessonsBetween;
  /** The time at the school. */
  readonly now: DateTime;
  readonly date: DateTime;
}

const mostLessons = 3;

/** 课程表: the next lessons, those of the card's day, or its week. A press anywhere opens the timetable. */
export function CourseOfDayCard(props: CardProps) {
  const { size, date, actions } = props;
  const services = useContext(ServicesContext);
  const courses = services.get(courseManagerKey);
  const lessons = services.get(termLessonsKey);
  useNotifier(lessons.revision);
  useNotifier(courses.revision);
  const [term, ...others] = courses.termsMeant();
  const moment = useCardTime(props);
  const now = term ? moment.toZone(term.zone) : moment;
  const Layout = size === 'small' ? NextLessons : size === 'large' ? WholeWeek : OneDay;
  return (
    <PressedCard label="打开课程表" actions={actions}>
      <div className={`${styles.card} ${styles[size]}`}>
        {term ? (
          <Layout
            {...{ now }}
            terms={[term, ...others]}
            date={date.isSameDay(moment) ? now.date : date}
            lessonsBetween={(first, last) => lessons.lessonsOfTerms([term, ...others], first, last)}
          />
        ) : (
          <EmptyState
            look="section"
            icon={SchoolOutlined}
            text="还没有课程表"
            hint="点击打开课程表，添加学期"
          />
        )}
      </div>
    </PressedCard>
  );
}

function NextLessons({ terms, lessonsBetween, now }: LayoutProps) {
  const end = terms.map(({ termEnd }) => termEnd).reduce((a, b) => (b.isAfter(a) ? b : a));
  const coming = comingLessons(lessonsBetween(now.date, end), now);
  const day = coming[0]?.date ?? now.date;
  const ofDay = coming.filter(({ date }) => date.isSameDay(day)).slice(0, mostLessons);
  return (
    <>
      <header className={styles.head}>
        <SchoolOutlined />
        <span>{`${day.isSameDay(now) ? '今天' : slashedDay(day)} · ${weekdayLabel(day.weekday, '周')}`}</span>
      </header>
      {ofDay.length > 0 ? <Lessons lessons={ofDay} /> : <p className={styles.none}>暂无后续课程</p>}
    </>
  );
}

function OneDay({ terms, lessonsBetween, now, date }: LayoutProps) {
  const lessons = lessonsBetween(date, date);
  const coming = comingLessons(lessons, now).slice(0, mostLessons);
  return (
    <>
      <header className={styles.head}>
        <b>{namesOf(terms)}</b>
        <span>{monthText(date)}</span>
      </header>
      <div className={styles.day}>
        <p className={styles.date}>
          <span className={date.isSameDay(now) ? styles.today : ''}>
            {weekdayLabel(date.weekday, '星期')}
          </span>
          <b>{date.day}</b>
          <span>{LunarDate.fromSolar(date)?.monthDayText}</span>
        </p>
        {coming.length > 0 ? (
          <Lessons lessons={coming} />
        ) : (
          <p className={styles.none}>{lessons.length > 0 ? '当天课程已结束' : '当天没有课程'}</p>
        )}
      </div>
    </>
  );
}

const week = [0, 1, 2, 3, 4, 5, 6];

function WholeWeek({ terms, lessonsBetween, now, date }: LayoutProps) {
  const [term] = terms;
  const start = firstDayOfWeek(date, term.weekStart);
  const end = start.addDays(6);
  const slots = slotsOfWeek(lessonsBetween(start, end));
  const range = `${slashedDay(start)}–${slashedDay(end)}`;
  return (
    <>
      <header className={styles.head}>
        <b>{namesOf(terms)}</b>
        <span>{[weekName(terms, date), range].filter(Boolean).join(' · ')}</span>
      </header>
      {slots.length === 0 ? (
        <p className={styles.none}>本周没有课程</p>
      ) : (
        <table className={styles.week}>
          <thead>
            <tr>
              <th scope="col">节次</th>
              {week.map(place => {
                const day = start.addDays(place);
                const name = `${monthDayText(day)}，${weekdayLabel(day.weekday, '星期')}`;
                const isToday = day.isSameDay(now);
                return (
                  <th
                    key={place}
                    scope="col"
                    aria-label={isToday ? `今天，${name}` : name}
                    className={isToday ? styles.today : ''}
                  >
                    {weekdayLabel(day.weekday)}
                    <br />
                    {day.day}
                  </th>
                );
              })}
            </tr>
          </thead>
          <tbody>
            {slots.map(({ key, title, lessons }) => (
              <tr key={key}>
                <th scope="row">{title}</th>
                {week.map(place => (
                  <td key={place}>
                    {lessons
                      .filter(lesson => lesson.date.isSameDay(start.addDays(place)))
                      .map(lesson => (
                        <Lesson key={lesson.key} lesson={lesson}>
                          <span>{lesson.course.name}</span>
                        </Lesson>
                      ))}
                  </td>
                ))}
              </tr>
            ))}
          </tbody>
        </table>
      )}
    </>
  );
}

function namesOf(terms: readonly Timetable[]): string {
  return terms.map(({ name }) => name).join('、');
}

/** The number of the week, if all schools have the same. */
function weekName(terms: readonly Timetable[], date: DateTime): string {
  const weeks = new Set(terms.map(term => (term.covers(date) ? term.weekNumberOf(date) : 0)));
  const [week] = weeks;
  return weeks.size === 1 && week ? `第 ${week} 周` : '';
}

/** A day where there is little room: "9/8" */
function slashedDay({ month, day }: DateTime): string {
  return `${month}/${day}`;
}

function Lessons({ lessons }: { readonly lessons: readonly CourseOccurrence[] }) {
  return (
    <ul className={styles.lessons}>
      {lessons.map(lesson => (
        <li key={lesson.key}>
          <Lesson lesson={lesson}>
            <b>{lesson.course.name}</b>
            <span className={styles.time}>
              {lesson.hasTime ? clockText(lesson.start) : lessonTimesOnCard(lesson)}
            </span>
            <span className={styles.details}>{detailsOf(lesson)}</span>
          </Lesson>
        </li>
      ))}
    </ul>
  );
}

function detailsOf(lesson: CourseOccurrence): string {
  return [lessonTimesOnCard(lesson), lesson.location].filter(Boolean).join(' · ');
}

interface LessonProps {
  readonly lesson: CourseOccurrence;
  readonly children: ReactNode;
}

function Lesson({ lesson, children }: LessonProps) {
  const { course, adjustment } = lesson;
  const name = `${course.name}，${detailsOf(lesson)}${adjustment ? '，已调课' : ''}`;
  return (
    <div
      role="img"
      aria-label={name}
      className={styles.lesson}
      style={useCourseColors(course.colorValue, 0.12)}
    >
      {children}
    </div>
  );
}
