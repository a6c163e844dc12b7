import type { Services } from '../../app_state/services.ts';
import { shortened } from '../../base/text/shortened.ts';
import { statutoryDayTableKey } from '../../calendar_core/days/statutory_day_table.ts';
import { loadingOverlayKey } from '../../ui_common/feedback/loading_overlay.ts';
import { tellNotStored } from '../../ui_common/feedback/stored_or_told.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { courseManagerKey } from '../data/course_manager.ts';
import type { Timetable } from '../data/timetable.ts';
import type { ImportedTimetable } from '../files/imported_timetable.ts';
import { expandCourseOccurrences } from '../lessons_of_days/course_occurrence.ts';
import { createTermFromCourseFile, mergeCourseFileIntoTerm } from './merge_course_file.ts';

/** Where a file goes: into a term of its own, or into the one that the user looks at. */
export type CourseFileImportMode = 'newTimetable' | 'mergeCurrent';

export interface CourseImportOutcome {
  readonly mode: CourseFileImportMode;
  /** The term that holds the file now. */
  readonly term: Timetable;
  /** How many courses are new. */
  readonly created: number;
  readonly updated: number;
  readonly exceptionsImported: number;
  /** How many adjustments were there already. */
  readonly exceptionsSkipped: number;
}

interface CourseFileImportProps {
  readonly services: Services;
  readonly file: ImportedTimetable;
}

/**
 * How many lessons of a week are drawn, more than one can hold. The file of a stranger may have so many that drawing
 * them would take minutes.
 */
const mostLessons = 500;

/** What is done with a file that was read. */
export class CourseFileImportSheet extends ViewState<CourseFileImportProps> {
  mode: CourseFileImportMode = 'newTimetable';
  isImporting = false;
  /** The first week of the file's term, to look at. */
  readonly firstWeek = this.lessonsOfFirstWeek();

  override start(): void {
    this.listen(this.courses.revision, () => this.update());
  }

  /** Why the file cannot go into the current term. Empty when it can. */
  get mergeBlockReason(): string {
    const { courses, exceptions } = this.props.file;
    const term = this.courses.currentTimetable;
    if (!term) return '当前没有可合并的学期';
    const periods = [
      ...courses.flatMap(({ meetings }) => meetings.map(({ endPeriod }) => endPeriod)),
      ...exceptions.map(one => one.targetEndPeriod ?? one.targetStartPeriod ?? 0),
    ];
    const last = periods.reduce((highest, period) => Math.max(highest, period), 0);
    if (last <= term.periods.length) return '';
    return `文件中的课程使用了第 ${last} 节，但“${shortened(term.name, 20)}”只有 ${term.periods.length} 个节次`;
  }

  chooseMode(mode: CourseFileImportMode): void {
    this.update(() => {
      this.mode = mode;
    });
  }

  /** Stores the file. Null when nothing was stored, which the user has been told. */
  async confirmCourseFileImport(): Promise<CourseImportOutcome | null> {
    if (this.isImporting) return null;
    const { services } = this.props;
    const { mode, mergeBlockReason } = this;
    if (mode === 'mergeCurrent' && mergeBlockReason) {
      services.get(toastCenterKey).showWarningToast(mergeBlockReason);
      return null;
    }
    this.setImporting(true);
    try {
      return await services.get(loadingOverlayKey).showWhile('正在导入课程表…', () => this.store(mode));
    } catch (error) {
      tellNotStored(services, error, `导入失败：${error instanceof Error ? error.message : error}`);
      return null;
    } finally {
      this.setImporting(false);
    }
  }

  private async store(mode: CourseFileImportMode): Promise<CourseImportOutcome> {
    const { courses } = this;
    const { file } = this.props;
    const term = courses.currentTimetable;
    const imported =
      mode === 'mergeCurrent' && term
        ? mergeCourseFileIntoTerm(file, {
            term,
            courses: courses.coursesOfTimetable(term.uuid),
            exceptions: courses.exceptionsOfTimetable(term.uuid),
          })
        : createTermFromCourseFile(file, courses.timetables);
    await courses.saveTogether(imported.entities);
    return {
      ...{ mode, term: imported.term },
      created: imported.created,
      updated: file.courses.length - imported.created,
      exceptionsImported: imported.exceptionsImported,
      exceptionsSkipped: file.exceptions.length - imported.exceptionsImported,
    };
  }

  private lessonsOfFirstWeek() {
    const { services, file } = this.props;
    const { timetable: term, courses, exceptions: adjustments } = file;
    const weekStart = term.firstWeekStart;
    const lessons = expandCourseOccurrences({
      ...{ term, courses, adjustments, statutoryDays: services.get(statutoryDayTableKey) },
      ...{ firstDay: weekStart, lastDay: weekStart.addDays(6) },
    });
    return { weekStart, lessons: lessons.slice(0, mostLessons) };
  }

  private get courses() {
    return this.props.services.get(courseManagerKey);
  }

  private setImporting(isImporting: boolean): void {
    this.update(() => {
      this.isImporting = isImporting;
    });
  }
}
