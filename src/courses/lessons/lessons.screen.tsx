/*
 * Registers sample views of the timetable's components for the gallery. The samples are built
 * around the device's today: sampleTerm makes a term that is already running and a function that
 * expands its courses into lessons, and the views spread both into the components. Courses are
 * held on all seven weekdays, so the views do not depend on the day they are opened. Most handlers
 * do nothing; only the view of the days keeps state.
 */
import { type ReactNode, useState } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { firstDayOfWeek } from '../../calendar_core/days/weeks.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { useService } from '../../ui_common/state/services_context.tsx';
import { Course, CourseMeeting } from '../data/course.ts';
import { CourseException } from '../data/course_exception.ts';
import { PeriodTime, Timetable } from '../data/timetable.ts';
import { expandCourseOccurrences } from '../lessons_of_days/course_occurrence.ts';
import { CourseDayChips } from './course_day_chips.tsx';
import { CourseDetailSheet } from './course_detail_sheet.tsx';
import { CourseEmptyState } from './course_empty_state.tsx';
import { CourseNowNextCard } from './course_now_next_card.tsx';
import { CourseUpcomingPanel } from './course_upcoming_panel.tsx';
import type { CourseViewMode } from './course_view_mode.ts';
import { CourseViewSwitch } from './course_view_switch.tsx';
import styles from './lessons.screen.module.css';
import type { LessonsBetween } from './next_lesson.ts';

export const screen: RegisteredScreen = {
  title: '课程',
  views: {
    详情: () => <Details />,
    下一节课: () => <NextLessons />,
    概览: () => <Panels />,
    日期: () => <Days />,
    // This view and the next two differ only in their optional handlers, which is what selects the
    // layout of the empty state.
    第一张课程表: () => (
      <main className={styles.whole}>
        <CourseEmptyState actions={{ createTerm() {}, importFile() {} }} />
      </main>
    ),
    从图片开始: () => (
      <main className={styles.whole}>
        <CourseEmptyState actions={{ createTerm() {}, importFile() {}, choosePicture() {} }} />
      </main>
    ),
    拍照开始: () => (
      <main className={styles.whole}>
        <CourseEmptyState
          actions={{ createTerm() {}, importFile() {}, choosePicture() {}, takePhoto() {} }}
        />
      </main>
    ),
  },
};

/**
 * Long enough to show how names wrap or are cut off.
 */
const longName = '中国近现代史纲要与马克思主义中国化专题研讨（含社会实践，必修）';
/**
 * Notes are off here; the views that need them switch them on after spreading this.
 */
const display = { showTeacher: true, showLocation: true, showNotes: false };

/** A term around today, of which only these courses are held, on every day. */
function sampleTerm(
  today: DateTime,
  courses: readonly Course[],
  adjustments: readonly CourseException[] = [],
) {
  // The term began two weeks before the present one, so today lies in week 3 of 18. The first two
  // periods cover the day from 00:00 to 23:59, which lets a lesson be under way at nearly any
  // hour; the third has no times.
  const term = new Timetable({
    uuid: 'term',
    termStart: firstDayOfWeek(today, 1).addDays(-14),
    totalWeeks: 18,
    periods: [
      new PeriodTime({ index: 1, name: '第1节', start: '00:00', end: '12:00' }),
      new PeriodTime({ index: 2, name: '第2节', start: '12:00', end: '23:59' }),
      new PeriodTime({ index: 3, name: '晚自习', start: '', end: '' }),
    ],
  });
  // The mark is the same for each day, so the samples do not depend on the real holidays.
  const lessonsBetween: LessonsBetween = (firstDay, lastDay) =>
    expandCourseOccurrences({
      ...{ term, courses, adjustments, firstDay, lastDay },
      statutoryDays: { statutoryDayMark: () => '' },
    });
  // The names match the props of the cards and panels, so the result can be spread into them.
  return { term, lessonsBetween };
}

/**
 * Periods and weeks shape the meetings; the other fields go to the course as they are.
 */
interface SampleCourse {
  readonly periods?: readonly [start: number, end: number];
  readonly weekMask?: string;
  readonly teacher?: string;
  readonly defaultLocation?: string;
  readonly notes?: string;
  readonly colorArgb?: string;
}

/**
 * Makes one meeting per weekday, all in the same periods and weeks. The uuid of a meeting is its
 * weekday as text and that of the course is its name, so names must differ between the samples.
 */
function sampleCourse(
  name: string,
  { periods = [1, 2], weekMask = '1'.repeat(18), ...fields }: SampleCourse,
) {
  const meetings = [1, 2, 3, 4, 5, 6, 7].map(
    weekday =>
      new CourseMeeting({
        ...{ uuid: String(weekday), weekday, weekMask },
        startPeriod: periods[0],
        endPeriod: periods[1],
      }),
  );
  return new Course({ uuid: name, timetableUuid: 'term', name, meetings, ...fields });
}

const maths = sampleCourse('高等数学', { teacher: '王老师', defaultLocation: '教学楼 A201' });
const long = sampleCourse(longName, {
  teacher: '欧阳教授（主讲）、司徒老师、诸葛助教',
  defaultLocation: '新校区第三教学楼东侧阶梯教室 1203（刷卡进入，提前十分钟）',
  notes: '每次带上讨论提纲。线上旁听：https://meeting.example.com/j/88120034567\n期末提交 3000 字报告。',
  colorArgb: 'FFFFEB3B',
});
/**
 * Sits in the period without times, so it is shown by period instead of by clock.
 */
const untimed = sampleCourse('自习', { periods: [3, 3], colorArgb: 'FF9C27B0' });
/**
 * Held from 12:00 on, so it is still to come in the morning and under way in the afternoon.
 */
const afternoon = sampleCourse('大学英语', { periods: [2, 2], defaultLocation: '外语楼 305' });
/**
 * Covers only the first two weeks, which are over in the sample term, so no lesson of it is left.
 */
const ended = sampleCourse('体育', { weekMask: '11', colorArgb: 'FF43A047' });

function Sample({ children }: { readonly children: ReactNode }) {
  return <main className={styles.page}>{children}</main>;
}

function Details() {
  const { today } = useService(deviceKey).clock;
  const day = firstDayOfWeek(today, 1);
  // Moves the Monday lesson of this week to period 2 on the Tuesday of the next: from the 7th,
  // say, to the 15th. The meeting '1' is the one that sampleCourse made for Monday, so it must
  // agree with the original date.
  const moved = new CourseException({
    ...{ uuid: 'moved', timetableUuid: 'term', courseUuid: maths.uuid, meetingUuid: '1' },
    originalDate: day,
    ...{ action: 'reschedule', targetDate: day.addDays(8), targetStartPeriod: 2, reason: '王老师出差' },
  });
  const { term, lessonsBetween } = sampleTerm(today, [maths, long, untimed], [moved]);
  // Asks for the target day alone, which holds the moved lesson beside the regular ones of that
  // Tuesday.
  const lessons = lessonsBetween(day.addDays(8), day.addDays(8));
  const act = () => {};
  // Each sheet offers more than the one before: the first has no buttons, the second adds the
  // weeks and deleting, and from the third on adjusting and editing are there too. Spreading false
  // adds no props.
  return (
    <Sample>
      {lessons.map((lesson, at) => (
        <section key={lesson.key} className={styles.sheet}>
          <CourseDetailSheet
            lesson={lesson}
            term={term}
            {...(at > 0 && { showsWeeks: true, onDelete: act })}
            {...(at > 1 && { onAdjust: act, onEdit: act })}
          />
        </section>
      ))}
    </Sample>
  );
}

function NextLessons() {
  const { today } = useService(deviceKey).clock;
  // The week numbers are 0, 6, 12 and 18, whatever the real week is: 0 lies outside the term and
  // leaves the ring empty, 18 fills it.
  return (
    <Sample>
      {[afternoon, long, untimed, ended].map((course, at) => (
        <CourseNowNextCard
          key={course.uuid}
          {...sampleTerm(today, [course])}
          weekNumber={at * 6}
          weekLessonCount={12}
          display={{ ...display, showNotes: true }}
          onOpen={() => {}}
        />
      ))}
    </Sample>
  );
}

function Panels() {
  const { today } = useService(deviceKey).clock;
  // Only the first panel can edit, so the rows of the others show their plain form. The last has
  // no courses and thus no next lesson.
  return (
    <main className={styles.panels}>
      {[[maths, long, untimed, ended], [long], [untimed], []].map((courses, at) => (
        <CourseUpcomingPanel
          key={courses.length}
          {...sampleTerm(today, courses)}
          courses={courses}
          display={{ ...display, showNotes: true }}
          actions={{ open() {}, ...(at === 0 && { edit() {} }) }}
        />
      ))}
    </main>
  );
}

function Days() {
  const { today } = useService(deviceKey).clock;
  // Picks a neighbour of today within the same week, Tuesday on a Monday and otherwise the day
  // before, so that the marks for today and for the selection fall on different chips.
  const [selected, select] = useState(today.addDays(today.weekday === 1 ? 1 : -1));
  // Shared by both switches, so a click on one changes the other as well.
  const [mode, setMode] = useState<CourseViewMode>('week');
  const firstDay = firstDayOfWeek(today, 1);
  const { lessonsBetween } = sampleTerm(today, [maths, long]);
  // Lessons are asked for only up to the fifth day: Monday to Friday get two dots each, and the
  // last two chips show how a free day looks.
  return (
    <Sample>
      <CourseDayChips
        firstDay={firstDay}
        selected={selected}
        today={today}
        lessons={lessonsBetween(firstDay, firstDay.addDays(4))}
        onSelect={select}
      />
      {[44, 36].map(height => (
        <CourseViewSwitch key={height} mode={mode} onChange={setMode} height={height} />
      ))}
    </Sample>
  );
}
