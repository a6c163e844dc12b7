/*
 * Shows the course form in the gallery with sample terms and courses, one view for each state that
 * is worth seeing. Each view hands its options to one component, which puts a course manager with
 * fixed answers in place of the real one and renders the real form below it. The samples derive
 * from one term and one course by copies, so a change to either shows in several views.
 */
import { useContext, useState } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import { noEffects } from '../../app_state/effects.ts';
import { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { DayChanges } from '../../storage/day_changes.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { Course, CourseMeeting } from '../data/course.ts';
import { CourseManager, courseManagerKey } from '../data/course_manager.ts';
import { defaultPeriods, Timetable } from '../data/timetable.ts';
import { buildWeekMask } from '../data/week_mask.ts';
import { CourseEditorPage } from './course_editor_page.tsx';
import type { CourseEditorOptions } from './open_course_editor.ts';

export const screen: RegisteredScreen = {
  title: '课程的表单',
  views: {
    // The views have to stay functions: the terms and courses are constants further down, and
    // reading them while this object is built would throw.
    新建: () => <Sample term={autumn} weekday={3} startPeriod={5} />,
    三个时段: () => <Sample term={autumn} course={maths} />,
    自定义周次: () => <Sample term={autumn} course={seminar} />,
    没有节次时间: () => <Sample term={untimed} course={maths} />,
    长名称: () => <Sample term={longTerm} course={long} />,
  },
};

const autumn = new Timetable({
  ...{ uuid: 'autumn', name: '2026 秋季学期', termStart: DateTime.wall(2026, 8, 31) },
});
/**
 * Empty texts are needed here, since a period that is given no start or end at all falls back to
 * 08:00 and 08:45.
 */
const untimed = autumn.copyWith({
  uuid: 'untimed',
  reminderMinutesBefore: 10,
  periods: defaultPeriods.map(period => period.copyWith({ start: '', end: '' })),
});
const longTerm = autumn.copyWith({
  uuid: 'long',
  name: '2026—2027 学年第一学期 · 新校区国际学院工商管理（中外合作办学）四班',
  periods: defaultPeriods.map(period =>
    period.copyWith({ name: `${period.name}（含课间眼保健操与大课间）` }),
  ),
});

interface Rule {
  readonly periods?: readonly [first: number, last: number];
  readonly weeks?: string;
  readonly location?: string;
}

/**
 * Makes one meeting for each weekday. The id joins the weekday and the periods, as in "1 1,2", so
 * one course must not have the same weekday with the same periods twice.
 */
function meetingsOn(weekdays: readonly number[], { periods = [1, 1], weeks, location }: Rule = {}) {
  return weekdays.map(
    weekday =>
      new CourseMeeting({
        uuid: `${weekday} ${periods}`,
        ...{ weekday, location, startPeriod: periods[0], endPeriod: periods[1] },
        weekMask: weeks ?? buildWeekMask(20, 'every'),
      }),
  );
}

/**
 * Four meetings but three slots: Monday and Wednesday differ in nothing but the day.
 */
const maths = new Course({
  ...{ uuid: 'maths', timetableUuid: 'autumn', name: '高等数学', teacher: '王老师' },
  ...{ defaultLocation: '教学楼 A201', notes: '带上草稿纸', remindersMinutesBefore: [0, 15] },
  meetings: [
    ...meetingsOn([1, 3], { periods: [1, 2] }),
    ...meetingsOn([2], { periods: [7, 7], weeks: buildWeekMask(20, 'odd') }),
    ...meetingsOn([5], { periods: [3, 4], location: '图书馆 2F 阅读教室' }),
  ],
});
/**
 * Held in weeks 3 to 5 and 11 to 13, which is neither all, odd nor even weeks, so the pattern is
 * custom.
 */
const seminar = new Course({
  ...{ uuid: 'seminar', timetableUuid: 'autumn', name: '专题研讨', colorArgb: 'FFFFEB3B' },
  meetings: meetingsOn([4], { periods: [9, 9], weeks: '00111000001110000000' }),
});
const long = maths.copyWith({
  name: '中国近现代史纲要与马克思主义中国化专题研讨（含社会实践，必修）',
  teacher: '欧阳教授（主讲）、司徒老师、诸葛助教',
  defaultLocation: '新校区第三教学楼东侧阶梯教室 1203（刷卡进入，提前十分钟）',
});

/**
 * Answers with the samples whatever term is asked for, so the courses need not belong to the term
 * that a view shows.
 */
class SampleCourses extends CourseManager {
  override get timetables() {
    return [autumn, untimed, longTerm];
  }

  override coursesOfTimetable() {
    return [maths, seminar, long];
  }
}

function Sample(options: CourseEditorOptions) {
  const services = useContext(ServicesContext);
  // The initializer runs once for each mounted view, so the form keeps the same manager when it
  // renders again.
  const [own] = useState(() => {
    const device = services.get(deviceKey);
    const courses = new SampleCourses({ device, days: new DayChanges(device.clock), effects: noEffects });
    return new Services(services).provide(courseManagerKey, courses);
  });
  return (
    <ServicesContext value={own}>
      <main style={{ height: '100dvh', maxWidth: 720, margin: 'auto' }}>
        <CourseEditorPage input={{ ...options, onClosed() {} }} />
      </main>
    </ServicesContext>
  );
}
