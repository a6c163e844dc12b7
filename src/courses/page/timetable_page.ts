import { areLoaded } from '../../app_state/data_store.ts';
import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { type AppSettings, appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { shortened } from '../../base/text/shortened.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { clockText, monthDayText } from '../../calendar_core/days/date_texts.ts';
import { firstDayOfWeek, weekColumnOfDate, weekdayLabel } from '../../calendar_core/days/weeks.ts';
import type { PickedFile } from '../../platform/files.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { openLessonAdjustment } from '../adjusting/open_lesson_adjustment.ts';
import type { Course } from '../data/course.ts';
import { courseManagerKey } from '../data/course_manager.ts';
import type { Timetable } from '../data/timetable.ts';
import { openCourseEditor } from '../editor/open_course_editor.ts';
import { importCourseFile } from '../import/import_course_file.ts';
import { trackCourseView } from '../lessons/course_usage.ts';
import type { CourseViewMode } from '../lessons/course_view_mode.ts';
import { deleteCourse } from '../lessons/delete_course.ts';
import type { CourseDisplay, LessonActions } from '../lessons/lesson_actions.ts';
import { lessonDetailsKey } from '../lessons/lesson_details.ts';
import { lessonPeriodText } from '../lessons/lesson_texts.ts';
import type { LessonsBetween } from '../lessons/next_lesson.ts';
import type { CourseOccurrence } from '../lessons_of_days/course_occurrence.ts';
import { termLessonsKey } from '../lessons_of_days/term_lessons.ts';
import { openCourseExport } from '../poster/open_course_export.ts';
import { openPhotoRecognition } from '../recognition/open_photo_recognition.ts';
import { openTermEditor } from '../term/open_term_editor.ts';
import { shownTimetableKey } from './shown_timetable.ts';

interface TimetablePageInput {
  readonly services: Services;
}

/** The state of the timetable: which term the user looks at, which week and day of it, and in which view. */
export class CourseTimetablePage extends ViewState<TimetablePageInput> {
  /** Whether the terms are loaded. Until then nobody knows whether there is one. */
  isLoaded = false;
  /** The term that is shown. Null while there is none. */
  currentTerm: Timetable | null = null;
  /** Gives the lessons of the term. It is another function whenever they may be others. */
  lessonsBetween: LessonsBetween = () => [];
  /** Gives the lessons that are not held because their day is off. */
  lessonsOnDaysOff: LessonsBetween = () => [];
  /** Today by the clocks of the term. */
  today = this.findToday();
  selectedDate = this.today;
  /** The first day of the week with the selected day. It stays the same object until the week is another one. */
  displayedWeekStart = firstDayOfWeek(this.today, 1);
  viewMode: CourseViewMode = 'week';
  display = displayOf(this.settings);

  /** What can be done from lessons and empty cells, wherever they are drawn. */
  readonly actions: LessonActions = {
    open: ({ key }) =>
      this.props.services.get(lessonDetailsKey).open(key, { actions: this.actions, showsWeeks: true }),
    edit: course => this.editCourse(course),
    adjust: lesson => openLessonAdjustment(this.props.services, lesson),
    delete: course => deleteCourse(this.props.services, course),
    addOn: (day, startPeriod) => this.addCourseOn(day, startPeriod),
  };

  /** Whether the user has chosen no other day or week than that of today. */
  private isAtToday = true;

  override start(): void {
    const { services } = this.props;
    const ticker = services.get(tickerKey);
    const shown = services.get(shownTimetableKey);
    shown.page = this;
    this.own(() => {
      if (shown.page === this) shown.page = null;
    });
    this.listen(this.lessons.revision, () => this.coursesChanged());
    // The day of the term may begin at any hour of the device, so each minute may bring a new one.
    this.listen(ticker.minutes, () => this.followToday(ticker.isLate));
    this.listen(this.settings.settingsChanges, () => this.readDisplay());
    this.readDisplay();
    if (this.isLoaded) {
      this.coursesChanged();
      this.followToday(true);
      this.addAwaitedCourse();
    } else void this.loadTerm();
  }

  /** The teaching week that is shown, from 1. Null when it is none of the term. */
  get weekNumber(): number | null {
    const { currentTerm: term, displayedWeekStart } = this;
    const number = term?.weekNumberOf(displayedWeekStart) ?? 0;
    return term && number >= 1 && number <= term.totalWeeks ? number : null;
  }

  get isAwayFromToday(): boolean {
    const { viewMode, selectedDate, displayedWeekStart, returnDay } = this;
    if (viewMode === 'day') return !selectedDate.isSameDay(returnDay);
    const days = returnDay.daysSince(displayedWeekStart);
    return days < 0 || days > 6;
  }

  get todayActionLabel(): string {
    const { currentTerm: term, today, viewMode } = this;
    if (term && !term.covers(today)) return '回到开学周';
    return viewMode === 'day' ? '回到今天' : '回到本周';
  }

  goToToday(): void {
    this.today = this.findToday();
    this.choose(this.returnDay);
  }

  /** Leads to the next week (1) or the one before (-1), as long as the term has one. */
  stepWeek(step: 1 | -1): void {
    const { currentTerm: term, displayedWeekStart, selectedDate, props } = this;
    if (!term) return;
    const week = displayedWeekStart.addDays(7 * step);
    if (week.epochDay < term.firstWeekStart.epochDay || week.epochDay > term.termEnd.epochDay) return;
    trackCourseView(props.services, 'navigate');
    this.choose(selectedDate.addDays(7 * step));
  }

  /** Takes over the week to which the user has scrolled. The day of the week stays the same. */
  readonly weekScrolled = (firstDay: DateTime): void => {
    if (firstDay.isSameDay(this.displayedWeekStart)) return;
    this.choose(firstDay.addDays(weekColumnOfDate(this.selectedDate, firstDay.weekday)));
  };

  readonly selectDate = (date: DateTime): void => {
    if (!date.isSameDay(this.selectedDate)) this.choose(date);
  };

  setViewMode(mode: CourseViewMode): void {
    this.viewMode = mode;
    this.choose(this.selectedDate);
  }

  /** Shows the lessons of a day, and those of the days around it. */
  readonly openDay = (day: DateTime): void => {
    this.viewMode = 'day';
    this.choose(day);
  };

  /** Opens a lesson over the day on which it is held. */
  readonly openOnItsDay: LessonActions['open'] = lesson => {
    this.selectDate(lesson.date);
    this.actions.open(lesson);
  };

  /** Shows another term. This is only to look at: reminders do not depend on it. */
  switchTerm({ uuid }: Timetable): void {
    void this.courses.selectTimetable(uuid);
    this.readTerm(uuid);
    this.goToToday();
  }

  /**
   * Opens the form of a new course. Without a day, it is on the same day of the week as the selected one. Without a
   * term, one is begun first.
   */
  async addCourseOn(day?: DateTime, startPeriod?: number): Promise<void> {
    const { currentTerm: term, selectedDate, props } = this;
    if (!term) return this.openTermSettings();
    if (day && !term.covers(day)) {
      const limit =
        day.epochDay < term.termStart.epochDay
          ? `早于开学日期 ${monthDayText(term.termStart)}`
          : `已超过学期结束日期 ${monthDayText(term.termEnd)}`;
      this.toasts.showWarningToast(`${monthDayText(day)}${limit}，不能添加课程`);
      return;
    }
    const { weekday } = day ?? selectedDate;
    const course = await openCourseEditor(props.services, { term, weekday, startPeriod });
    if (course && !this.isGone) this.showSavedCourse(course);
  }

  editCourse(course: Course): void {
    const { currentTerm: term, props } = this;
    if (term) void openCourseEditor(props.services, { term, course });
  }

  /** Opens the settings of a term, or of a new one. */
  async openTermSettings(shown?: Timetable): Promise<void> {
    const term = await openTermEditor(this.props.services, { term: shown });
    if (!term || this.isGone) return;
    this.switchTerm(term);
    this.toasts.showSuccessToast('课表设置已保存');
  }

  /** Opens the export of the shown week, or of the whole term. */
  openExport(): void {
    const { currentTerm: term, displayedWeekStart: weekStart, props } = this;
    if (term) openCourseExport(props.services, { term, weekStart });
  }

  async importFile(): Promise<void> {
    const term = await importCourseFile(this.props.services);
    if (term && !this.isGone) this.switchTerm(term);
  }

  /** Reads the timetable in a picture. `picking`: that picture, as soon as the user has chosen one. */
  async recognizePicture(picking: Promise<PickedFile | null | undefined>): Promise<void> {
    const term = await openPhotoRecognition(this.props.services, picking, this.currentTerm);
    if (!term || this.isGone) return;
    this.switchTerm(term);
    // An empty week would look as if nothing had come.
    const week = this.displayedWeekStart;
    const [first] = this.lessonsBetween(term.termStart, term.termEnd);
    if (first && this.lessonsBetween(week, week.addDays(6)).length === 0) this.selectDate(first.date);
  }

  /** Leads to a lesson of a saved course, in this week if there is one, and says when that is. */
  private showSavedCourse({ uuid, name, timetableUuid }: Course): void {
    const term = this.courses.timetableById(timetableUuid);
    if (!term) return;
    if (term.uuid !== this.currentTerm?.uuid) this.switchTerm(term);
    const week = this.displayedWeekStart;
    const isOfCourse = ({ course }: CourseOccurrence) => course.uuid === uuid;
    const lesson =
      this.lessonsBetween(week, week.addDays(6)).find(isOfCourse) ??
      this.lessonsBetween(term.termStart, term.termEnd).find(isOfCourse);
    if (!lesson) {
      this.toasts.showToast('课程已保存，但本学期没有符合当前周次规则的上课日期');
      return;
    }
    const { date, hasTime, start, meeting } = lesson;
    const time = hasTime ? clockText(start) : lessonPeriodText(meeting.startPeriod, meeting.endPeriod);
    this.selectDate(date);
    this.toasts.showSuccessToast(
      `已创建“${shortened(name, 20)}” · ${weekdayLabel(date.weekday, '周')} ${time}`,
    );
  }

  private get courses() {
    return this.props.services.get(courseManagerKey);
  }

  private get toasts() {
    return this.props.services.get(toastCenterKey);
  }

  private get lessons() {
    return this.props.services.get(termLessonsKey);
  }

  private get settings() {
    return this.props.services.get(appSettingsKey);
  }

  /** The day to which the user returns: today, or the first day of a term that does not hold it. */
  private get returnDay(): DateTime {
    const { currentTerm: term, today } = this;
    return term && !term.covers(today) ? term.termStart : today;
  }

  private findToday(): DateTime {
    const { currentTerm: term, courses, props } = this;
    return term ? courses.courseLocalToday(term) : props.services.get(deviceKey).clock.today;
  }

  private choose(date: DateTime): void {
    this.update(() => {
      this.select(date);
      this.isAtToday = !this.isAwayFromToday;
    });
  }

  /** Selects a day, or the nearest one of the term. */
  private select(date: DateTime): void {
    const { currentTerm: term } = this;
    this.selectedDate = term ? clampToTerm(term, date) : date;
    const week = firstDayOfWeek(this.selectedDate, term?.weekStart ?? 1);
    if (!week.isSameDay(this.displayedWeekStart)) this.displayedWeekStart = week;
  }

  private async loadTerm(): Promise<void> {
    // As a rule the courses are loaded by now, and the lessons come with the first frame.
    if (!this.courses.isLoaded && !(await areLoaded(this.courses))) return;
    if (this.isLoaded) return;
    this.isLoaded = true;
    this.readTerm(this.courses.currentTimetable?.uuid);
    this.goToToday();
    this.addAwaitedCourse();
  }

  private addAwaitedCourse(): void {
    const shown = this.props.services.get(shownTimetableKey);
    if (!shown.awaitsCourse || shown.page !== this) return;
    shown.awaitsCourse = false;
    void this.addCourseOn();
  }

  /** Shows this term or, if it is gone, the one that holds today. */
  private readTerm(uuid: string | undefined): void {
    const { courses, lessons } = this;
    const term = courses.timetables.find(other => other.uuid === uuid) ?? courses.timetableByDate;
    this.currentTerm = term;
    this.lessonsBetween = (first, last) => (term ? lessons.lessonsBetween(term, first, last) : []);
    this.lessonsOnDaysOff = (first, last) => (term ? lessons.lessonsOnDaysOff(term, first, last) : []);
  }

  private coursesChanged(): void {
    const { currentTerm: former } = this;
    this.readTerm(former?.uuid);
    const { currentTerm: term } = this;
    if (term?.uuid === former?.uuid) {
      // The term may have become shorter, or its weeks begin on another day.
      this.update(() => this.select(this.selectedDate));
    } else {
      if (former && term) void this.courses.selectTimetable(term.uuid);
      this.goToToday();
    }
  }

  private readDisplay(): void {
    this.update(() => {
      this.display = displayOf(this.settings);
    });
  }

  /** Follows the clock to another day. `isLate`: nobody saw the day begin. */
  private followToday(isLate: boolean): void {
    const today = this.findToday();
    const isNewDay = !today.isSameDay(this.today);
    if (isNewDay && isLate) {
      // What somebody has looked at on an earlier day is forgotten.
      this.readTerm(this.courses.currentTimetable?.uuid);
      this.goToToday();
      return;
    }
    this.today = today;
    // Whoever reads the lessons of a day at midnight goes on reading them.
    const mayMove = this.isAtToday && (isLate || this.viewMode === 'week');
    const moves = mayMove && (isNewDay || this.isAwayFromToday);
    if (moves) this.select(this.returnDay);
    if (moves || isNewDay) this.update();
  }
}

function clampToTerm({ termStart, termEnd }: Timetable, date: DateTime): DateTime {
  if (date.epochDay < termStart.epochDay) return termStart;
  return date.epochDay > termEnd.epochDay ? termEnd : date;
}

function displayOf(settings: AppSettings): CourseDisplay {
  return {
    showTeacher: settings.courseViewShowTeacher,
    showLocation: settings.courseViewShowLocation,
    showNotes: settings.courseViewShowNotes,
  };
}
