/*
 * Replaces some of the app's services with sample ones for the cards inside it, so that these read
 * a fixed date, fixed events, a shift plan and a term of lessons. Everything is built once and
 * handed down through the services context. The rows setting decides whether the samples are
 * ordinary, absent or have very long names. The dates, weekdays and periods are matched to one
 * another, so change them together.
 */
import { type ReactNode, useContext, useState } from 'react';
import { deviceKey, tickerKey } from '../../../app_state/device_services.ts';
import { noEffects } from '../../../app_state/effects.ts';
import { Services } from '../../../app_state/services.ts';
import { DateTime } from '../../../base/time/date_time.ts';
import { statutoryDayTableKey } from '../../../calendar_core/days/statutory_day_table.ts';
import { Course, CourseMeeting } from '../../../courses/data/course.ts';
import { CourseManager, courseManagerKey } from '../../../courses/data/course_manager.ts';
import { Timetable } from '../../../courses/data/timetable.ts';
import { TermLessons, termLessonsKey } from '../../../courses/lessons_of_days/term_lessons.ts';
import { CalendarEvent } from '../../../events/model/calendar_event.ts';
import { agendaItemsKey } from '../../../events/range/agenda_items.ts';
import { MorningClock } from '../../../month_grid/grid/samples/sample_calendar.tsx';
import { sampleServices } from '../../../month_grid/grid/samples/sample_services.ts';
import { arrangeManagerKey } from '../../../special_days/shifts/store/arrange_manager.ts';
import { dayChangesKey } from '../../../storage/day_changes.ts';
import { ServicesContext } from '../../../ui_common/state/services_context.tsx';
import { textMeasureKey } from '../../../ui_common/text_measure/text_measure.ts';
import { sampleShiftPlan, shownPlans } from './card_plan.ts';

/**
 * The events lie in this month, four of them on this very day.
 */
const today = DateTime.wall(2027, 1, 6);

interface SampleDaysProps {
  readonly rows?: 'filled' | 'empty' | 'longTitles' | undefined;
  readonly children: ReactNode;
}

/** Gives the cards in it a calendar, shifts and lessons that always look the same. */
export function SampleDays({ rows = 'filled', children }: SampleDaysProps) {
  const app = useContext(ServicesContext);
  // The initialiser runs only on mounting, so a later change of rows does not rebuild the samples.
  const [own] = useState(() => {
    // A copy of the app's device in which only the clock is another; its databases are those of
    // the app.
    const device = { ...app.get(deviceKey), clock: new MorningClock(today) };
    const events = rows === 'empty' ? [] : sampleEvents();
    const calendar = sampleServices(device, app.get(tickerKey), app.get(textMeasureKey), {
      events,
      colors: { work: 0xff4285f4, family: 0xfffb8c00, health: 0xff26a69a },
    });
    // The calendar, the courses and the cards must share this one object, or changes of days would
    // be told to different listeners.
    const days = calendar.get(dayChangesKey);
    const courses = new CourseManager({ device, days, effects: noEffects });
    if (rows !== 'empty') courses.replaceAll(sampleTerm(rows === 'longTitles'));
    // The lessons are worked out from the sample courses, but with the app's own table of
    // statutory days.
    return new Services(app)
      .provide(deviceKey, device)
      .provide(agendaItemsKey, calendar.get(agendaItemsKey))
      .provide(dayChangesKey, days)
      .provide(arrangeManagerKey, shownPlans(device.databases, samplePlans(rows)))
      .provide(courseManagerKey, courses)
      .provide(termLessonsKey, new TermLessons(courses, app.get(statutoryDayTableKey)));
  });
  return <ServicesContext value={own}>{children}</ServicesContext>;
}

function sampleEvents(): readonly CalendarEvent[] {
  const categories = ['work', 'family', 'health'];
  // The position sets hour, title and category. The four events on the 6th have positions 2 to 5
  // and start at 11, 12, 13 and 14, so they follow one another. The last, at position 12, runs
  // from 21 to 22 and stays within its day.
  return [2, 5, 6, 6, 6, 6, 9, 11, 14, 14, 20, 21, 28].map(
    (day, at) =>
      new CalendarEvent({
        id: String(at),
        categoryId: categories[at % categories.length] ?? 'work',
        title: `第 ${at + 1} 次碰头`,
        start: DateTime.wall(2027, 1, day, 9 + at),
        end: DateTime.wall(2027, 1, day, 10 + at),
      }),
  );
}

function samplePlans(rows: SampleDaysProps['rows']) {
  if (rows === 'empty') return [];
  const plan = sampleShiftPlan(today);
  if (rows === 'filled') return [plan];
  // Only longTitles gets here: the same plan, with a long name for itself and a longer one for
  // each kind of shift.
  return [
    plan.copyWith({
      name: '市第一人民医院急诊科护士站春节期间四班三运转',
      workList: plan.workList.map(kind => kind.copyWith({ name: `急诊留观${kind.name}` })),
    }),
  ];
}

const courseNames = ['高等数学', '大学物理', '中国近现代史', '体育', '程序设计基础'];
/**
 * Matched to courseNames by position, so both lists need the same length.
 */
const colors = ['FF4285F4', 'FFFB8C00', 'FFE53935', 'FF43A047', 'FF7E57C2'];

function sampleTerm(isLong: boolean) {
  // The uuid must equal the timetableUuid of the courses below. The term starts on a Monday, 17
  // weeks and 2 days before the sample's today, which thus lies in week 18 of the 20 set in each
  // weekMask.
  const term = new Timetable({
    uuid: 'term',
    name: '2026 秋季学期',
    timezone: '',
    termStart: DateTime.wall(2026, 9, 7),
  });
  // Courses at even positions meet on weekdays 1, 3 and 5, those at odd ones on 2, 3 and 4, so all
  // five meet on weekday 3. Each has its own two periods, from 1 and 2 for the first to 9 and 10
  // for the last, so none overlap. The weekdays of a course differ, which lets them serve as uuid.
  const courses = courseNames.map((name, at) => {
    const meetings = [1 + (at % 2), 3, 5 - (at % 2)].map(
      weekday =>
        new CourseMeeting({
          ...{ uuid: String(weekday), weekday, weekMask: '1'.repeat(20) },
          ...{ startPeriod: 1 + 2 * at, endPeriod: 2 + 2 * at },
        }),
    );
    return new Course({
      ...{ uuid: name, timetableUuid: 'term', meetings, colorArgb: colors[at] ?? '' },
      name: isLong ? `${name}与马克思主义中国化专题研讨（含社会实践）` : name,
      defaultLocation: isLong ? '新校区第三教学楼东侧阶梯教室 1203' : `教三 20${at}`,
    });
  });
  return [term, ...courses];
}
