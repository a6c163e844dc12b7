/*
 * Holds the choices for an export and turns them into a saved file. Courses, exceptions and the
 * two candidate weeks are read once, when the sheet is constructed; later changes touch just the
 * format, the options and the busy flag, each through an update of the view state. An export
 * builds the bytes, saves them, and then reports and counts the success. Pictures come from a
 * function of the caller, while spreadsheets are built here from the data.
 */
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { usageEventsKey } from '../../app_state/usage_events.ts';
import { safeFileName } from '../../base/text/file_name.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { compactDateKey } from '../../calendar_core/days/calendar_dates.ts';
import { loadingOverlayKey } from '../../ui_common/feedback/loading_overlay.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { courseManagerKey } from '../data/course_manager.ts';
import { buildCompleteTimetableCsv } from '../files/timetable_csv_file.ts';
import { completeTimetableFileName } from '../files/timetable_file_name.ts';
import { buildTimetableWorkbook } from '../files/timetable_workbook.ts';
import { trackCourseAction } from '../lessons/course_usage.ts';
import type { CourseOccurrence } from '../lessons_of_days/course_occurrence.ts';
import { termLessonsKey } from '../lessons_of_days/term_lessons.ts';
import { type CourseExportFormat, defaultPosterOptions, type PosterOptions } from './export_options.ts';
import type { CourseExportInput } from './open_course_export.ts';

interface CourseExportProps extends CourseExportInput {
  readonly services: Services;
}

/** Draws the poster that is shown, as a file of this format. */
export type TakePicture = (format: 'image' | 'pdf') => Promise<Uint8Array>;

/**
 * For each format: the text shown while it is made, the ending of the file name and the type
 * passed along when saving. Adding a format to the type means adding an entry here.
 */
const files = {
  image: { status: '正在生成图片…', ending: 'png', type: 'image/png' },
  pdf: { status: '正在生成 PDF…', ending: 'pdf', type: 'application/pdf' },
  xlsx: {
    status: '正在生成 Excel…',
    ending: 'xlsx',
    type: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
  },
  csv: { status: '正在生成 CSV…', ending: 'csv', type: 'text/csv' },
};

/** The sizes of the lessons' texts in a spreadsheet, in points. */
const fontSizes = { small: 12, standard: 14, large: 16, extraLarge: 18 };

interface Week {
  readonly weekStart: DateTime;
  readonly lessons: readonly CourseOccurrence[];
}

/** What the user takes out of the timetable, and in which format. It is as it was when the page was opened. */
export class CourseExportSheet extends ViewState<CourseExportProps> {
  format: CourseExportFormat = 'image';
  isGenerating = false;
  /**
   * Initializers run from top to bottom once the base class is constructed. The options must stay
   * below the whole week, because finding the weekdays to begin with reads its lessons.
   */
  readonly courses = this.manager.coursesOfTimetable(this.props.term.uuid);
  readonly exceptions = this.manager.exceptionsOfTimetable(this.props.term.uuid);
  private readonly shownWeek = this.weekFrom(this.props.weekStart);
  private readonly wholeWeek = this.weekFrom(nearestWholeWeek(this.props));
  options: PosterOptions = { ...defaultPosterOptions, weekdays: this.usedWeekdays() };

  /** The week that is exported. Without dates it could be any: then it is a whole one of the term. */
  get week(): Week {
    // Both weeks are ready from the start, so switching the dates on or off merely picks the other
    // one. The filter runs at each reading and follows the chosen weekdays.
    const { weekStart, lessons } = this.options.showDates ? this.shownWeek : this.wholeWeek;
    return { weekStart, lessons: lessons.filter(({ date }) => this.options.weekdays.has(date.weekday)) };
  }

  chooseFormat(format: CourseExportFormat): void {
    this.update(() => {
      this.format = format;
    });
  }

  /**
   * Merges one level deep into a new object: options that are not named stay, and a set of
   * weekdays replaces the former one as a whole.
   */
  change(options: Partial<PosterOptions>): void {
    this.update(() => {
      this.options = { ...this.options, ...options };
    });
  }

  async exportNow(takePicture: TakePicture): Promise<void> {
    // The flag is set before the first await, so a second press, however quick, already finds it
    // and stops here.
    if (this.isGenerating) return;
    const { services } = this.props;
    // Held for the whole export, so that content, ending and type agree even if another format is
    // chosen meanwhile.
    const { format } = this;
    const toasts = services.get(toastCenterKey);
    this.setGenerating(true);
    try {
      const { status, ending, type } = files[format];
      const bytes = await services
        .get(loadingOverlayKey)
        .showWhile(status, () => this.buildFile(format, takePicture));
      const { userFiles } = services.get(deviceKey);
      // Where nothing was saved, there is neither a message nor a count. The finally block still
      // frees the sheet.
      if (!(await userFiles.save(`${this.exportFileBaseName(format)}.${ending}`, bytes, type))) return;
      toasts.showSuccessToast('已保存');
      this.countExport(format);
    } catch (error) {
      console.error(`CourseExport: ${error}`);
      toasts.showErrorToast(`导出失败：${error instanceof Error ? error.message : error}`);
    } finally {
      this.setGenerating(false);
    }
  }

  private async buildFile(format: CourseExportFormat, takePicture: TakePicture): Promise<Uint8Array> {
    if (format === 'image' || format === 'pdf') return takePicture(format);
    const { props, courses, exceptions, options, week } = this;
    const { weekdays, showDates, showCourseColors, fontSize } = options;
    // The week brings its start and its lessons, already filtered by weekday; courses and
    // exceptions are there for the whole term.
    const timetable = { term: props.term, courses, exceptions, weekdays, showDates, ...week };
    if (format === 'xlsx') {
      return buildTimetableWorkbook({ ...timetable, showCourseColors, fontSize: fontSizes[fontSize] });
    }
    // Spreadsheets know UTF-8 by its mark.
    return new TextEncoder().encode(`\ufeff${await buildCompleteTimetableCsv(timetable)}`);
  }

  /** The name of the file, without its ending. Pictures are of one week, the others hold the whole term. */
  private exportFileBaseName(format: CourseExportFormat): string {
    const { term, weekStart } = this.props;
    if (format === 'xlsx' || format === 'csv') return completeTimetableFileName(term.name);
    // A week outside the term has no number, so its date goes into the name instead. "高一/下" in
    // week 1 becomes "高一_下_第1周"; a name with nothing left in it falls back to a general one.
    const week = term.weekNumberOf(weekStart);
    const isInTerm = week >= 1 && week <= term.totalWeeks;
    const name = safeFileName(term.name.trim()) || '课程表';
    return `${name}_${isInTerm ? `第${week}周` : compactDateKey(weekStart)}`;
  }

  private countExport(format: CourseExportFormat): void {
    const { services } = this.props;
    const { orientation, layout, theme, fontSize, weekdays, showDates, showCourseColors } = this.options;
    trackCourseAction(services, 'export', { format });
    // Font size and colours are left out for CSV, where they have no effect; spreading false adds
    // no key. Sorting without a comparison goes by text, which is the right order for the single
    // digits 1 to 7. The count is of the week, for spreadsheets as well.
    services.get(usageEventsKey).record('export_course', {
      ...{ format, orientation, layout, color: theme },
      count: String(this.week.lessons.length),
      weekdays: [...weekdays].sort().join(),
      ...(format !== 'csv' && { font_size: fontSize }),
      show_dates: String(showDates),
      ...(format !== 'csv' && { show_course_colors: String(showCourseColors) }),
    });
  }

  private setGenerating(isGenerating: boolean): void {
    this.update(() => {
      this.isGenerating = isGenerating;
    });
  }

  private get manager() {
    return this.props.services.get(courseManagerKey);
  }

  private weekFrom(weekStart: DateTime): Week {
    // The last day counts too, so six days on makes a full week.
    return { weekStart, lessons: this.lessonsBetween(weekStart, weekStart.addDays(6)) };
  }

  /**
   * The weekdays to begin with. Saturday and Sunday are among them only where there are lessons then, from the shown
   * week on.
   */
  private usedWeekdays(): ReadonlySet<number> {
    const { term, weekStart } = this.props;
    // A week that starts outside the term would be a poor place to begin looking, so the start of
    // the term is used. Opened on 7 September for a term from the 9th, the search runs from the
    // 9th to the end.
    const firstDay = term.covers(weekStart) ? weekStart : term.termStart;
    // The whole week is added separately because it may be the one before the shown week, which
    // the search from there on would miss.
    const lessons = [...this.wholeWeek.lessons, ...this.lessonsBetween(firstDay, term.termEnd)];
    return new Set([1, 2, 3, 4, 5, ...lessons.map(({ date }) => date.weekday)]);
  }

  private lessonsBetween(firstDay: DateTime, lastDay: DateTime): readonly CourseOccurrence[] {
    const { services, term } = this.props;
    return services.get(termLessonsKey).lessonsBetween(term, firstDay, lastDay);
  }
}

function nearestWholeWeek({ term, weekStart }: CourseExportInput): DateTime {
  // Tries the given week, then the next, then the one before. A week counts as whole if the term
  // covers its first and seventh day. A term that starts on a Wednesday thus yields its second
  // week, and one that ends midweek yields the week before its last. A term too short for any of
  // these keeps the given week.
  const weeks = [0, 7, -7].map(days => weekStart.addDays(days));
  return weeks.find(week => term.covers(week) && term.covers(week.addDays(6))) ?? weekStart;
}
