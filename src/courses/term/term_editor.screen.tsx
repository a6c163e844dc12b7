/*
 * Shows the term form with sample terms: a new one, a full day, one without times and one with
 * very long names. `Sample` lays a device with a fixed clock and a course manager that knows the
 * samples over the app's services, then renders the real page with them. The other terms are
 * copies of `full`, so a change to it shows in those views too.
 */
import { useContext, useState } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import { noEffects } from '../../app_state/effects.ts';
import { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { MorningClock } from '../../month_grid/grid/samples/sample_calendar.tsx';
import { DayChanges } from '../../storage/day_changes.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { CourseManager, courseManagerKey } from '../data/course_manager.ts';
import { PeriodTime, Timetable } from '../data/timetable.ts';
import type { TermEditorOptions } from './open_term_editor.ts';
import { TermEditorPage } from './term_editor.tsx';

export const screen: RegisteredScreen = {
  title: '学期的表单',
  views: {
    新建: () => <Sample />,
    十二节: () => <Sample term={full} />,
    插入节次: () => <Sample term={full} insertsPeriods />,
    没有时间: () => <Sample term={untimed} />,
    长名称: () => <Sample term={long} />,
  },
};

/**
 * Falls in the third week of the sample term, which starts on Monday, August 31.
 */
const today = DateTime.wall(2026, 9, 16);

/**
 * Holds the cases that the rows draw differently: 大课间 follows 第2节 without a break, 11:50 to 14:05
 * is a break of 2 hours and 15 minutes, and 晚自习一 has no times between periods that have some.
 */
const full = new Timetable({
  ...{ uuid: 'full', name: '2026 秋季学期', termStart: DateTime.wall(2026, 8, 31) },
  ...{ reminderMinutesBefore: 10, timezone: 'Europe/Berlin' },
  periods: [
    ['早读', '07:20', '07:50'],
    ['第1节', '08:00', '08:45'],
    ['第2节', '08:55', '09:40'],
    ['大课间', '09:40', '10:10'],
    ['第3节', '10:10', '10:55'],
    ['第4节', '11:05', '11:50'],
    ['第5节', '14:05', '14:50'],
    ['第6节', '15:00', '15:45'],
    ['第7节', '15:55', '16:40'],
    ['第8节', '16:50', '17:35'],
    ['晚自习一', '', ''],
    ['晚自习二', '20:00', '21:00'],
  ].map(([name, start, end], at) => new PeriodTime({ index: at + 1, name, start, end })),
});
/**
 * Each copy needs its own uuid, because the lookup below returns the first term that matches.
 */
const untimed = full.copyWith({
  uuid: 'untimed',
  periods: full.periods.map(period => period.copyWith({ start: '', end: '' })),
});
const long = full.copyWith({
  uuid: 'long',
  name: '2026—2027 学年第一学期 · 新校区国际学院工商管理（中外合作办学）四班',
  timezone: 'America/Argentina/ComodRivadavia',
  periods: full.periods.map(period =>
    period.copyWith({ name: `${period.name}（含课间眼保健操、大课间与社团活动的准备时间）` }),
  ),
});

class SampleCourses extends CourseManager {
  /**
   * Finds the samples although they were never saved. An unknown uuid, such as that of a new term,
   * gives null.
   */
  override timetableById(uuid: string) {
    return [full, untimed, long].find(term => term.uuid === uuid) ?? null;
  }
}

function Sample(options: TermEditorOptions) {
  const services = useContext(ServicesContext);
  // Built once, so that the form keeps the same course manager when the sample renders again.
  const [own] = useState(() => {
    // Only the clock is replaced. The rest of the device stays that of the app.
    const device = { ...services.get(deviceKey), clock: new MorningClock(today) };
    const courses = new SampleCourses({ device, days: new DayChanges(device.clock), effects: noEffects });
    return new Services(services).provide(deviceKey, device).provide(courseManagerKey, courses);
  });
  return (
    <ServicesContext value={own}>
      <main style={{ height: '100dvh', maxWidth: 820, margin: 'auto' }}>
        <TermEditorPage input={{ ...options, onClosed() {} }} />
      </main>
    </ServicesContext>
  );
}
