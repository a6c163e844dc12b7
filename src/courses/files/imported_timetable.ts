import { FormatError } from '../../base/text/format_error.ts';
import type { Course } from '../data/course.ts';
import type { CourseException } from '../data/course_exception.ts';
import type { Timetable } from '../data/timetable.ts';

/** The timetable in a file. Nothing of it is stored: its uuids only say what belongs together. */
export interface ImportedTimetable {
  readonly timetable: Timetable;
  readonly courses: readonly Course[];
  readonly exceptions: readonly CourseException[];
  /** Tells the user which adjustments were left out, and why. */
  readonly warnings: readonly string[];
}

/** Thrown for a file that cannot be read as a timetable. The message is for the user. */
export class CourseImportException extends Error {
  override readonly name = 'CourseImportException';
}

const mostBytes = 20 * 1024 * 1024;

/** Reads a file. Whatever goes wrong is told to the user behind `problem`. */
export async function readTimetableFile(
  bytes: Uint8Array,
  problem: string,
  read: () => Promise<ImportedTimetable>,
): Promise<ImportedTimetable> {
  try {
    if (bytes.length > mostBytes) throw new FormatError('文件超过 20 MB');
    return await read();
  } catch (error) {
    if (error instanceof CourseImportException) throw error;
    throw new CourseImportException(problem + (error instanceof Error ? error.message : error));
  }
}
