import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { courseManagerKey } from '../../courses/data/course_manager.ts';
import { PeriodTime, Timetable } from '../../courses/data/timetable.ts';
import type { DemoSeedClock } from '../demo_seed_clock.ts';
import { type DemoClass, demoCourses, demoWeeks } from './demo_courses.ts';

interface DemoTerm extends DemoClass {
  readonly name: string;
  /** The first week of the term, counted from that of the autumn term. */
  readonly firstWeek: number;
}

const autumn: DemoTerm = {
  timetableUuid: 'demo_timetable_2026_fall_grade_8_class_3',
  name: '秋季学期 · 八年级（3）班',
  prefix: 'demo_course_',
  classroom: '教学楼 A305 · 八年级（3）班',
  firstWeek: 0,
};

const spring: DemoTerm = {
  timetableUuid: 'demo_timetable_2026_spring_grade_7_class_3',
  name: '春季学期 · 七年级（3）班',
  prefix: 'demo_course_2026_spring_',
  classroom: '教学楼 A305 · 七年级（3）班',
  firstWeek: -26,
};

const terms = [autumn, spring];

/** How many weeks of the autumn term are over: in the year of the class as many as really are, else six. */
function weeksOver({ now }: DemoSeedClock): number {
  const weeks = Math.floor(now.date.daysSince(DateTime.wall(2026, 8, 31)) / 7);
  return weeks >= 0 && weeks < demoWeeks ? weeks : 6;
}

const periods = [
  ['第1节', '08:00', '08:45'],
  ['第2节', '08:55', '09:40'],
  ['大课间', '09:40', '10:00'],
  ['第3节', '10:00', '10:45'],
  ['第4节', '10:55', '11:40'],
  ['第5节', '14:00', '14:45'],
  ['第6节', '14:55', '15:40'],
  ['第7节', '15:50', '16:35'],
  ['晚自习一', '19:00', '19:45'],
  ['晚自习二', '19:55', '20:40'],
].map(([name, start, end], at) => new PeriodTime({ index: at + 1, name, start, end }));

/** Stores two terms of a school class. Later they move on to the new day, with what the user has changed in them. */
export async function seedDemoTimetables(services: Services, clock: DemoSeedClock): Promise<void> {
  const courses = services.get(courseManagerKey);
  await courses.whenLoaded();
  const missing = terms.flatMap(demoCourses).filter(({ uuid }) => !courses.courseById(uuid));
  const moved = terms.map(({ timetableUuid: uuid, name, firstWeek }) => {
    const termStart = clock.dayInWeek(firstWeek - weeksOver(clock), 1).date;
    const known = courses.timetableById(uuid);
    return known?.copyWith({ termStart }) ?? new Timetable({ uuid, name, termStart, periods });
  });
  await courses.importCourses([...moved, ...missing]);
  await courses.selectTimetable(autumn.timetableUuid);
}

/** Stores the terms again when one is gone or empty. */
export async function ensureDemoTimetables(services: Services, clock: DemoSeedClock): Promise<void> {
  const courses = services.get(courseManagerKey);
  await courses.whenLoaded();
  const areThere = terms.every(
    ({ timetableUuid: uuid }) =>
      courses.timetableById(uuid) !== null && courses.coursesOfTimetable(uuid).length > 0,
  );
  if (!areThere) await seedDemoTimetables(services, clock);
}

export function isDemoTerm({ uuid }: Timetable): boolean {
  return terms.some(({ timetableUuid }) => timetableUuid === uuid);
}
