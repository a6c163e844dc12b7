import { PageKey, pageOpenerKey } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { Timetable } from '../data/timetable.ts';

export interface CourseExportInput {
  readonly term: Timetable;
  /** The first day of the week that the user looks at. */
  readonly weekStart: DateTime;
}

export const courseExportPageKey = new PageKey<CourseExportInput>('course_export');

/** Opens the page that makes a picture, PDF, spreadsheet or CSV file of the timetable. */
export function openCourseExport(services: Services, input: CourseExportInput): void {
  services.get(pageOpenerKey).open(courseExportPageKey, input);
}
