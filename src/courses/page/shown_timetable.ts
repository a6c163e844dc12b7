import { ServiceKey } from '../../app_state/services.ts';

/** What the home page does with the timetable while that is in sight. */
export interface ShownTimetable {
  page: { readonly isLoaded: boolean; goToToday(): void; addCourseOn(): void } | null;
  /** Whether somebody wants a new course, and the page is still to come. */
  awaitsCourse: boolean;
}

export function addCourse(shown: ShownTimetable): void {
  if (shown.page?.isLoaded) shown.page.addCourseOn();
  else shown.awaitsCourse = true;
}

export const shownTimetableKey = new ServiceKey<ShownTimetable>('shownTimetable');
