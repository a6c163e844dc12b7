/*
 * Shows the timetable in the gallery with made-up courses, in several layouts of a week and as the
 * cards of a day. `sampleTerm` builds the term and expands its lessons on demand, and `Sample`
 * puts a clock of its own around the views, so that they do not depend on the real date. `Week`
 * holds the visible week, which both its buttons and the grid change. The actions do no more than
 * write a line into the output beside the title.
 */
import Button from '@mui/material/Button';
import { type ReactNode, useContext, useState } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { dayText } from '../../calendar_core/days/date_texts.ts';
import { firstDayOfWeek } from '../../calendar_core/days/weeks.ts';
import { MorningClock } from '../../month_grid/grid/samples/sample_calendar.tsx';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { useCompactScreen } from '../../ui_common/look/use_screen.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { Course, CourseMeeting } from '../data/course.ts';
import { CourseException } from '../data/course_exception.ts';
import { defaultPeriods, PeriodTime, Timetable } from '../data/timetable.ts';
import { buildWeekMask } from '../data/week_mask.ts';
import type { LessonActions } from '../lessons/lesson_actions.ts';
import { expandCourseOccurrences } from '../lessons_of_days/course_occurrence.ts';
import { CourseDayLessonCard } from './course_day_lesson_card.tsx';
import { CourseDesktopWeekPager } from './course_desktop_week_pager.tsx';
import { CourseEmptyDay } from './course_empty_day.tsx';
import styles from './course_grid.screen.module.css';
import { CoursePhoneWeekGrid } from './course_phone_week_grid.tsx';

export const screen: RegisteredScreen = {
  title: '课程表的一周',
  views: {
    一周: () => <Week />,
    整周: () => <Week columns={7} />,
    十二节: () => <Week periods={twelvePeriods} />,
    周日开始: () => <Week weekStart={7} />,
    不显示周末: () => <Week weekStart={7} showWeekends={false} columns={5} />,
    一天: () => <Day />,
  },
};

/**
 * A Wednesday in the term that starts on September 3rd. The moved lesson is counted from this day,
 * so the two must change together.
 */
const today = DateTime.wall(2026, 9, 16);

/** Periods without times; the first and the last have names of their own. */
export const twelvePeriods = Array.from(
  { length: 12 },
  (_, at) =>
    new PeriodTime({
      index: at + 1,
      name: at === 0 ? '早读与晨会' : at === 11 ? '晚自习' : `第${at + 1}节`,
      start: '',
      end: '',
    }),
);

/**
 * Long texts, to show how tiles and cards deal with names and places that do not fit.
 */
const longName = '中国近现代史纲要与马克思主义中国化专题研讨（含社会实践，必修）';
const longPlace = '新校区第三教学楼东侧阶梯教室 1203（刷卡进入，提前十分钟）';

/** The courses with their weekdays and periods: "1/1-2" is Monday, first and second period. */
const courses = [
  ['高等数学', '王老师', '教学楼 A201', 'FF4C8EE8', '1/1-2 3/3-4 5/1-2'],
  ['大学英语', '沈佳宁', '外语楼 305', 'FFE8710A', '1/3-4 4/1-2'],
  ['线性代数', '周明远', '教学楼 B102', 'FF43A047', '2/1-2 3/1-4'],
  ['大学物理', '高志航', '实验楼 202', 'FF9C27B0', '2/5-7 3/2-3'],
  ['体育', '韩劲松', '学校田径场', 'FFFFEB3B', '4/7-8 6/1-2 7/3-4'],
  [longName, '欧阳教授（主讲）、司徒老师', longPlace, 'FFB3E5FC', '1/7-8 5/5-5'],
  ['程序设计', '程亦凡', '科创楼 401', 'FF009688', '2/3-4 4/5-6'],
  ['形势与政策', '唐雅雯', '报告厅', 'FFE53935', '5/7-8 3/9-10'],
].map(
  ([name = '', teacher, defaultLocation, colorArgb, meetings = '']) =>
    new Course({
      ...{ uuid: name, timetableUuid: 'term', name, teacher, defaultLocation, colorArgb },
      notes: '带上讨论提纲',
      meetings: meetings.split(' ').map(text => {
        // Splitting at "/" and "-" turns "5/7-8" into Friday, periods 7 to 8. A single period
        // needs both ends, as in "5/5-5". The same text serves as the id of the meeting.
        const [weekday, startPeriod, endPeriod] = text.split(/[/-]/).map(Number);
        return new CourseMeeting({
          ...{ uuid: text, weekday, startPeriod, endPeriod },
          weekMask: buildWeekMask(18, 'every'),
        });
      }),
    }),
);

/**
 * Finds its lesson by the ids of the samples above: the name of the course and the text of the
 * meeting. September 17th is a Thursday and so fits the 4 in "4/1-2". The lesson goes from periods
 * 1 and 2 to periods 3 and 4.
 */
const moved = new CourseException({
  ...{ uuid: 'moved', timetableUuid: 'term', courseUuid: '大学英语', meetingUuid: '4/1-2' },
  ...{ originalDate: today.addDays(1), action: 'reschedule', targetStartPeriod: 3, targetEndPeriod: 4 },
});

/**
 * Each call makes a term with its own store of lessons. Components keep the result in their state,
 * since a new call in each rendering would expand the lessons again.
 */
export function sampleTerm(weekStart = 1, periods = defaultPeriods) {
  const term = new Timetable({
    ...{ uuid: 'term', termStart: DateTime.wall(2026, 9, 3), totalWeeks: 18 },
    ...{ weekStart, periods, timezone: '' },
  });
  // Lessons already expanded, by the first day alone. A caller must therefore ask for the same
  // last day whenever it repeats a first day. It then gets the very same array back.
  const known = new Map<number, ReturnType<typeof expandCourseOccurrences>>();
  const lessonsBetween = (firstDay: DateTime, lastDay: DateTime) => {
    const lessons =
      known.get(firstDay.epochDay) ??
      expandCourseOccurrences({
        ...{ term, courses, adjustments: [moved], firstDay, lastDay },
        statutoryDays: { statutoryDayMark: () => '' },
      });
    known.set(firstDay.epochDay, lessons);
    return lessons;
  };
  return { term, lessonsBetween };
}

const display = { showTeacher: true, showLocation: true, showNotes: false };
const nothing = () => {};
/**
 * Without `adjust`, the cards of the day leave out their handler for the context menu.
 */
const onlyToRead = { open: nothing };

function Sample({ children }: { readonly children: ReactNode }) {
  const services = useContext(ServicesContext);
  // Built once, on top of the services around it, so that the clock is not replaced in each
  // rendering. The spread keeps the other fields of the device and only `clock` is overridden.
  const [own] = useState(() =>
    new Services(services).provide(deviceKey, {
      ...services.get(deviceKey),
      clock: new MorningClock(today),
    }),
  );
  return (
    <ServicesContext value={own}>
      <main className={styles.page}>{children}</main>
    </ServicesContext>
  );
}

/**
 * `columns` matters only on a compact screen. The wide pager takes its 5 or 7 columns from
 * `showWeekends`.
 */
interface WeekProps {
  readonly weekStart?: number;
  readonly periods?: readonly PeriodTime[];
  readonly showWeekends?: boolean;
  readonly columns?: number;
}

/** A week of the sample: on a phone a few days, in a wide window whole weeks as pages. */
function Week({ weekStart, periods, showWeekends = true, columns = 3 }: WeekProps) {
  // Made from the first props only; later values of `weekStart` or `periods` would not reach the
  // sample.
  const [sample] = useState(() => sampleTerm(weekStart, periods));
  const [week, setWeek] = useState(() => firstDayOfWeek(today, sample.term.weekStart));
  const [done, setDone] = useState('');
  // Kept in state without a setter, so that the grid gets the same object in each rendering.
  const [actions] = useState<LessonActions>({
    open: ({ course }) => setDone(`查看${course.name}`),
    edit: ({ name }) => setDone(`编辑${name}`),
    adjust: ({ course }) => setDone(`调整${course.name}`),
    delete: ({ name }) => setDone(`删除${name}`),
    addOn: (day, period) => setDone(`添加${dayText(day)} ${period}`),
  });
  const isCompact = useCompactScreen();
  // The buttons stop at 1 and 18, which has to match `totalWeeks` in `sampleTerm`.
  const number = sample.term.weekNumberOf(week);
  // The grid reports the week it has scrolled to through `setWeek` and gets it back as `week`.
  // Buttons and scrolling thus share one state.
  const props = {
    ...{ ...sample, showWeekends, display, actions, week, onVisibleWeekChanged: setWeek },
    ...{ zoom: 1, onZoomCommitted: nothing },
  };
  return (
    <Sample>
      <div className={styles.title}>
        <Button disabled={number === 1} onClick={() => setWeek(week.addDays(-7))}>
          上一周
        </Button>
        <h1>第 {number} 周</h1>
        <Button disabled={number === 18} onClick={() => setWeek(week.addDays(7))}>
          下一周
        </Button>
        <output>{done}</output>
      </div>
      {isCompact ? (
        <CoursePhoneWeekGrid
          {...props}
          columnsOnScreen={columns}
          onDayHeaderTap={day => setDone(dayText(day))}
        />
      ) : (
        <CourseDesktopWeekPager {...props} />
      )}
    </Sample>
  );
}

function Day() {
  const [{ lessonsBetween }] = useState(() => sampleTerm());
  return (
    <Sample>
      <div className={styles.cards}>
        {lessonsBetween(today.addDays(1), today.addDays(2)).map(lesson => (
          <CourseDayLessonCard key={lesson.key} {...{ lesson, display }} actions={onlyToRead} />
        ))}
      </div>
      <CourseEmptyDay onAdd={nothing} />
    </Sample>
  );
}
