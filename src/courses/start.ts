/*
 * Sets up the courses when the app starts: one `CourseManager` is built on the device, the day
 * changes and the effects, and is then shared by the sync queue, the lessons and the cloud. Those
 * three keys, and the sync queue's, must have been provided before. The manager is returned as a
 * store, and joining the cloud as a later step.
 */
import { deviceKey } from '../app_state/device_services.ts';
import { changeEffectsKey } from '../app_state/effects.ts';
import type { FolderStart } from '../app_state/folder_start.ts';
import type { Services } from '../app_state/services.ts';
import { cloudEngineKey } from '../cloud/cloud_engine.ts';
import { syncQueueManagerKey } from '../cloud/queue/sync_queue_manager.ts';
import { dayChangesKey } from '../storage/day_changes.ts';
import { CourseManager, courseManagerKey } from './data/course_manager.ts';
import { syncedCourses } from './data/synced_courses.ts';
import { startLessons } from './lessons_of_days/start_lessons.ts';
import { shownTimetableKey } from './page/shown_timetable.ts';

export function startCourses(services: Services): FolderStart {
  const courses = new CourseManager({
    device: services.get(deviceKey),
    days: services.get(dayChangesKey),
    effects: services.get(changeEffectsKey),
  });
  services.provide(courseManagerKey, courses);
  const synced = syncedCourses(courses);
  const queue = services.get(syncQueueManagerKey);
  queue.addKind(synced);
  services.provide(shownTimetableKey, { page: null, awaitsCourse: false });
  startLessons(services, courses);
  // The cloud code is imported only when this step runs, which keeps it out of the start. It gets
  // the same `synced` object that the queue was given above.
  const joinCloud = async () => {
    const { cloudCourses } = await import('./cloud/cloud_courses.ts');
    services.get(cloudEngineKey).addKind(cloudCourses(courses, synced, queue));
  };
  return { stores: [courses], later: [{ label: 'CloudCourses', run: joinCloud }] };
}
