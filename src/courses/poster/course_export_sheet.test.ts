/*
 * Tests the export sheet against started services on a test device, without drawing a poster: the
 * picture is a function that each test supplies. A helper saves the courses first and opens the
 * sheet afterwards, an order that matters because the sheet reads courses and lessons when it is
 * constructed. The cases cover repeated and failed exports, the choice of the week, moved lessons,
 * and a CSV file that is read back.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { usageEventsKey } from '../../app_state/usage_events.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { Course, CourseMeeting } from '../data/course.ts';
import type { CourseEntity } from '../data/course_entity.ts';
import { CourseException } from '../data/course_exception.ts';
import { courseManagerKey } from '../data/course_manager.ts';
import { Timetable } from '../data/timetable.ts';
import { importTimetableCsvBytes } from '../files/timetable_csv_file.ts';
import { CourseExportSheet } from './course_export_sheet.ts';

/** A term that begins on a Wednesday, with lessons on Wednesdays and Sundays. */
const term = new Timetable({
  ...{ uuid: 'term', name: '高一/下', termStart: DateTime.wall(2026, 9, 9), totalWeeks: 4 },
});
/**
 * Each meeting takes its weekday as its uuid too. The mask has one digit for each of the term's
 * four weeks, and "1111" means that the lesson takes place in all of them.
 */
const maths = new Course({
  ...{ uuid: 'maths', timetableUuid: 'term', name: '数学' },
  meetings: [3, 7].map(weekday => new CourseMeeting({ uuid: `${weekday}`, weekday, weekMask: '1111' })),
});

/**
 * The toast is returned as a function, because its text changes while a test runs.
 */
async function openExport(
  weekStart = term.firstWeekStart,
  entities: readonly CourseEntity[] = [term, maths],
) {
  vi.spyOn(console, 'info').mockReturnValue();
  const device = await createTestDevice();
  onTestFinished(() => device.dispose());
  const services = await startServices(device);
  await services.get(courseManagerKey).saveTogether(entities);
  const record = vi.spyOn(services.get(usageEventsKey), 'record');
  // The sheet opens the first timetable among the saved entities, so a test with its own term need
  // not name it twice.
  const [shownTerm = term] = entities.filter(entity => entity instanceof Timetable);
  const sheet = new CourseExportSheet({ services, term: shownTerm, weekStart });
  return { device, sheet, record, message: () => services.get(toastCenterKey).toast.value?.text };
}

test('two quick presses make one picture, and whoever could not export may try again', async () => {
  // A failed export is logged as an error, which is expected here and kept out of the output.
  vi.spyOn(console, 'error').mockReturnValue();
  const { device, sheet, record, message } = await openExport();
  // A failure must leave the sheet ready for another try: a message, no lasting busy state and
  // nothing counted.
  await sheet.exportNow(() => Promise.reject(new Error('预览尚未完成')));
  expect([message(), sheet.isGenerating, record.mock.calls]).toEqual(['导出失败：预览尚未完成', false, []]);

  const takePicture = async () => Uint8Array.of(1);
  // The second call starts before the first has finished, finds the sheet busy and returns, so one
  // file is saved and one export counted.
  await Promise.all([sheet.exportNow(takePicture), sheet.exportNow(takePicture)]);
  expect(device.userFiles.saved).toMatchObject([{ name: '高一_下_第1周.png', type: 'image/png' }]);
  expect(message()).toBe('已保存');
  // Two lessons, on Wednesday and Sunday, give the count "2". Sunday is among the weekdays because
  // of its lesson; Saturday has none and is missing.
  expect(record.mock.calls).toEqual([
    ['course_action', expect.objectContaining({ action: 'export', format: 'image' })],
    [
      'export_course',
      {
        ...{ format: 'image', orientation: 'landscape', layout: 'standard', color: 'blue', count: '2' },
        ...{
          weekdays: '1,2,3,4,5,7',
          font_size: 'standard',
          show_dates: 'false',
          show_course_colors: 'true',
        },
      },
    ],
  ]);
});

test('without dates a whole week of the term is shown, with them the one that was looked at', async () => {
  const { sheet } = await openExport();
  const shown = () => sheet.week.lessons.map(({ date }) => date.formatDateKey());
  // The term begins on Wednesday 9 September, so the week that was opened is not whole. The one
  // after it, from the 14th to the 20th, is taken until dates are shown.
  expect(shown()).toEqual(['2026-09-16', '2026-09-20']);
  sheet.change({ showDates: true });
  expect(shown()).toEqual(['2026-09-09', '2026-09-13']);
  sheet.change({ weekdays: new Set([7]) });
  expect(shown()).toEqual(['2026-09-13']);
});

test('without dates, too, the lessons are those of that very week', async () => {
  const term = new Timetable({
    uuid: 'term',
    name: '秋季',
    termStart: DateTime.wall(2026, 9, 14),
    totalWeeks: 4,
  });
  // The first course takes place each week, the second in weeks 1 and 3. Their periods differ, so
  // they do not collide on the Thursday they share.
  const [everyWeek, oddWeeks] = ['1111', '1010'].map((weekMask, at) => {
    const meetings = [new CourseMeeting({ uuid: 'rule', weekday: 4, startPeriod: at + 1, weekMask })];
    return new Course({ uuid: weekMask, timetableUuid: 'term', name: `课${at}`, meetings });
  }) as [Course, Course];
  // Moves the lesson of week 2 from Thursday to Saturday of the same week.
  const moved = new CourseException({
    ...{ uuid: 'moved', timetableUuid: 'term', courseUuid: everyWeek.uuid, meetingUuid: 'rule' },
    ...{
      action: 'reschedule',
      originalDate: DateTime.wall(2026, 9, 24),
      targetDate: DateTime.wall(2026, 9, 26),
    },
  });
  const shownFrom = async (weekStart: DateTime) => {
    const { sheet } = await openExport(weekStart, [term, everyWeek, oddWeeks, moved]);
    return sheet.week.lessons.map(({ course, date }) => `${course.name} ${date.formatDateKey()}`);
  };
  // Week 1 has both courses. In week 2 the second has a 0 in its mask and the first appears on its
  // new day alone. Week 3 has a 1 in both masks, so its empty list comes from the holiday.
  expect(await shownFrom(DateTime.wall(2026, 9, 14))).toEqual(['课0 2026-09-17', '课1 2026-09-17']);
  expect(await shownFrom(DateTime.wall(2026, 9, 21))).toEqual(['课0 2026-09-26']);
  // The lessons would be on National Day.
  expect(await shownFrom(DateTime.wall(2026, 9, 28))).toEqual([]);
});

test('lessons that were moved from a week on stand there alone', async () => {
  const term = new Timetable({
    uuid: 'term',
    name: '秋季',
    termStart: DateTime.wall(2026, 9, 14),
    totalWeeks: 6,
  });
  // Week 2 has the Saturday lesson, weeks 4 and 6 the Wednesday ones. The week opened below, from
  // 5 October, is week 4. Its Wednesday is a public holiday too, which is why the course does not
  // skip holidays.
  const meetings = [
    new CourseMeeting({ uuid: 'a', weekday: 6, startPeriod: 1, endPeriod: 1, weekMask: '010000' }),
    new CourseMeeting({ uuid: 'a~3', weekday: 3, startPeriod: 1, endPeriod: 1, weekMask: '000101' }),
  ];
  const course = new Course({
    uuid: 'a',
    timetableUuid: 'term',
    name: '劳动',
    skipHolidays: false,
    meetings,
  });
  const { sheet } = await openExport(DateTime.wall(2026, 10, 5), [term, course]);
  expect(sheet.week.lessons.map(({ date }) => date.weekday)).toEqual([3]);
  // The Saturday lesson lies before the shown week, so it does not bring Saturday into the choice.
  expect([...sheet.options.weekdays]).toEqual([1, 2, 3, 4, 5]);
});

test('a spreadsheet holds the whole term, to be read again', async () => {
  const { device, sheet } = await openExport();
  sheet.chooseFormat('csv');
  // A spreadsheet is built from the data, so asking for a picture would fail the test.
  await sheet.exportNow(() => expect.fail());
  const [file] = device.userFiles.saved;
  expect(file?.name).toBe('高一_下_完整课程表.csv');
  // Reading the file back checks its content without fixing its exact text. Had nothing been
  // saved, the empty bytes would yield no course of that name.
  const { courses } = await importTimetableCsvBytes(file?.bytes ?? new Uint8Array());
  expect(courses.map(({ name }) => name)).toEqual(['数学']);
});
