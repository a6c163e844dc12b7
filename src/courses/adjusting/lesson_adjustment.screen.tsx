/*
 * Shows the form for moving or cancelling a lesson in fixed variants for the gallery. Each view
 * hands `Sample` a course and some changes; `Sample` expands the course into a lesson of the first
 * week, opens a sheet for it, applies the changes and renders the form with handlers that do
 * nothing.
 */
import { useContext, useState } from 'react';
import { DateTime } from '../../base/time/date_time.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { Course, CourseMeeting } from '../data/course.ts';
import { Timetable } from '../data/timetable.ts';
import { buildWeekMask } from '../data/week_mask.ts';
import { expandCourseOccurrences } from '../lessons_of_days/course_occurrence.ts';
import { LessonAdjustmentSheet } from './lesson_adjustment_sheet.ts';
import { LessonAdjustmentForm } from './lesson_adjustment_sheet.tsx';

export const screen: RegisteredScreen = {
  title: '调课与停课',
  views: {
    // The courses are declared further down, which works because the views read them only when
    // they are rendered.
    仅本次调课: () => <Sample course={physics} />,
    仅本次停课: () => <Sample course={physics} changes={{ action: 'cancel' }} />,
    今后调课: () => <Sample course={physics} changes={{ scope: 'future' }} />,
    整门停课: () => <Sample course={physics} changes={{ scope: 'wholeCourse', action: 'cancel' }} />,
    长名称: () => <Sample course={long} changes={{ scope: 'wholeCourse', action: 'override' }} />,
  },
};

const monday = DateTime.wall(2026, 8, 31);
const term = new Timetable({ uuid: 'autumn', name: '2026 秋季学期', termStart: monday });
const physics = new Course({
  ...{ uuid: 'physics', timetableUuid: 'autumn', name: '大学物理', defaultLocation: '实验楼 202' },
  ...{ colorArgb: 'FF9C27B0', skipHolidays: false },
  meetings: [
    new CourseMeeting({ weekday: 3, startPeriod: 3, endPeriod: 4, weekMask: buildWeekMask(20, 'every') }),
  ],
});
/**
 * Keeps the meetings and the timetable of the other course, so only the long texts and the light
 * colour differ.
 */
const long = physics.copyWith({
  name: '中国近现代史纲要与马克思主义中国化专题研讨（含社会实践，必修）',
  defaultLocation: '新校区第三教学楼东侧阶梯教室 1203（刷卡进入，提前十分钟）',
  colorArgb: 'FFFFEB3B',
});

interface SampleProps {
  readonly course: Course;
  readonly changes?: Partial<LessonAdjustmentSheet['fields']>;
}

function Sample({ course, changes = {} }: SampleProps) {
  const services = useContext(ServicesContext);
  const [sheet] = useState(() => {
    // The seven days from 31 August to 6 September 2026 hold the course's one weekly meeting.
    const [lesson] = expandCourseOccurrences({
      ...{ term, courses: [course], adjustments: [], firstDay: monday, lastDay: monday.addDays(6) },
      statutoryDays: { statutoryDayMark: () => '' },
    });
    // Fails loudly if the sample data no longer yields a lesson, instead of opening a sheet
    // without one.
    if (!lesson) throw new Error('The sample has no lesson');
    const opened = new LessonAdjustmentSheet(services, { lesson, term });
    opened.change(changes);
    opened.left?.keep(null);
    return opened;
  });
  return (
    <main style={{ height: '100dvh', maxWidth: 680, margin: 'auto' }}>
      <LessonAdjustmentForm sheet={sheet} onSave={() => {}} onLeft={() => {}} />
    </main>
  );
}
