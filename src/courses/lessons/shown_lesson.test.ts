/*
 * Tests the details of a lesson and the deletion of its course with started services on a test
 * device. Before each test a term and a course with a single lesson are saved, on the Friday of
 * the week that the device's clock shows. The tests then press, save and delete through the same
 * services that the views use, and look at the presenter's layers and the toasts.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { SqlError } from '../../platform/sqlite.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { provideCourseViews } from '../course_views.tsx';
import { Course, CourseMeeting } from '../data/course.ts';
import { courseManagerKey } from '../data/course_manager.ts';
import { Timetable } from '../data/timetable.ts';
import { deleteCourse } from './delete_course.ts';
import { lessonDetailsKey } from './lesson_details.ts';
import { ShownLessonState } from './shown_lesson.ts';

/**
 * Course, meeting and the day on which the rule places the lesson. It has to match the uuids,
 * weekday and term start used below, or no lesson is found.
 */
const lessonKey = 'maths:friday:2027-01-08';
let device: TestDevice;
let services: Services;
const course = new Course({
  ...{ uuid: 'maths', timetableUuid: 'term', name: '数学' },
  meetings: [new CourseMeeting({ uuid: 'friday', weekday: 5, weekMask: '1' })],
});

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice({ now: DateTime.wall(2027, 1, 4, 9) });
  services = await startServices(device);
  const courses = services.get(courseManagerKey);
  await courses.saveTimetable(
    new Timetable({ uuid: 'term', name: '一年级', termStart: DateTime.wall(2027, 1, 4) }),
  );
  await courses.saveCourse(course);
});
afterEach(() => device.dispose());

test('two quick presses open the details once, and later ones again', async () => {
  provideCourseViews(services);
  const presenter = services.get(presenterKey);
  // Dismissed layers stay in the list with `open` false, so the second round expects two layers in
  // all, not one.
  for (const count of [1, 2]) {
    // Nothing is awaited between the presses, so the second comes while the first is still
    // opening.
    for (const _ of ['press', 'press']) services.get(lessonDetailsKey).open(lessonKey);
    await vi.dynamicImportSettled();
    await vi.waitFor(() => expect(presenter.layers).toHaveLength(count));
    presenter.layers.at(-1)?.dismiss();
    // The next round may only press once the details are closed, or its presses would meet those
    // still open.
    await vi.waitFor(() => expect(presenter.layers.filter(({ open }) => open)).toEqual([]));
  }
});

test('details that are open follow the course, and close when it goes', async () => {
  const onClose = vi.fn();
  const state = new ShownLessonState({ services, lessonKey, onClose });
  // No view is drawn here, so the callback does nothing.
  state.attach(() => {});
  expect(state.shown?.lesson.course.name).toBe('数学');

  await services.get(courseManagerKey).saveCourse(course.copyWith({ name: '高等数学' }));
  expect(state.shown?.lesson.course.name).toBe('高等数学');
  // With a second term at the same time, `called` adds the name of the term, while `lesson` keeps
  // the plain name.
  const other = new Timetable({ uuid: 'other', name: '妹妹', termStart: DateTime.wall(2027, 1, 4) });
  const hers = course.copyWith({ uuid: 'hers', timetableUuid: 'other' });
  await services.get(courseManagerKey).saveTogether([other, hers]);
  expect([state.shown?.lesson, state.shown?.called].map(shown => shown?.course.name)).toEqual([
    '高等数学',
    '高等数学·一年级',
  ]);
  // Neither change touched the key of the lesson, so it was found again each time.
  expect(onClose).not.toHaveBeenCalled();

  // Now the key finds nothing, so the state closes the details and then tells why.
  await services.get(courseManagerKey).deleteEntity('maths');
  expect(onClose).toHaveBeenCalledOnce();
  expect(services.get(toastCenterKey).overlayToast.value?.text).toBe('这节课程已被调整或删除');
});

test('a course is deleted only when the user is sure, who hears when that fails', async () => {
  const courses = services.get(courseManagerKey);
  const ask = vi.spyOn(services.get(presenterKey), 'showDeleteConfirmDialog').mockResolvedValue(false);
  await deleteCourse(services, course);
  expect(ask).toHaveBeenCalledWith('“数学”的上课规则和调课记录会一并删除。', '删除课程？');
  expect(courses.courseById('maths')).not.toBeNull();

  ask.mockResolvedValue(true);
  // Fails once only: the last call below reaches the real deletion, with the question still
  // answered by yes.
  vi.spyOn(courses, 'deleteEntity').mockRejectedValueOnce(new SqlError('full', ''));
  await deleteCourse(services, course);
  expect(services.get(toastCenterKey).toast.value?.text).toBe('删除课程失败：存储空间不足，请清理后再试');

  await deleteCourse(services, course);
  expect(courses.courseById('maths')).toBeNull();
});
