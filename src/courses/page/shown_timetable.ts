import { ServiceKey } from '../../app_state/services.ts';

/** What the home page does with the timetable while that is in sight. */
export interface ShownTimetable {
  page: { goToToday(): void; addCourseOn(): void } | null;
}

export const shownTimetableKey = new ServiceKey<ShownTimetable>('shownTimetable');
