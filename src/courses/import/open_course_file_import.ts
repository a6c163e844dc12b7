import { PageKey, pageOpenerKey } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';
import type { ImportedTimetable } from '../files/imported_timetable.ts';
import type { CourseImportOutcome } from './course_file_import_sheet.ts';

interface CourseFile {
  readonly file: ImportedTimetable;
  readonly fileName: string;
}

export interface CourseFileImportInput extends CourseFile {
  /** Gets null when nothing was imported. */
  readonly onClosed: (outcome: CourseImportOutcome | null) => void;
}

export const courseFileImportPageKey = new PageKey<CourseFileImportInput>('course_file_import');

/** Asks what to do with the file, and does it. Null when the user turned away. */
export function openCourseFileImport(
  services: Services,
  file: CourseFile,
): Promise<CourseImportOutcome | null> {
  return new Promise(onClosed => {
    services.get(pageOpenerKey).open(courseFileImportPageKey, { ...file, onClosed });
  });
}
