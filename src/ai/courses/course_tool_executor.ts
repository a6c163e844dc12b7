/*
 * Turns an operation that the service names into data to show and, for changes, a function that
 * makes the change later. `execute` checks the parameters, drops nulls and picks a method by the
 * operation's name. That method finds the term, course or lesson, has new states worked out by the
 * modules for edited terms, courses and lessons, and returns a CourseOperationResult. Storing
 * waits for the CourseEdit that is handed to `write`. Faults are thrown as FormatError before
 * there is a result.
 */
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { FormatError } from '../../base/text/format_error.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { KeywordMatcher } from '../../base/text/keyword_matcher.ts';
import { adjustLesson } from '../../courses/data/adjust_lesson.ts';
import { Course } from '../../courses/data/course.ts';
import type { CourseEdit } from '../../courses/data/course_edit.ts';
import { CourseException } from '../../courses/data/course_exception.ts';
import { type CourseManager, courseManagerKey } from '../../courses/data/course_manager.ts';
import type { Timetable } from '../../courses/data/timetable.ts';
import { newColor } from '../../courses/editor/course_editor_page.ts';
import type { CourseOccurrence } from '../../courses/lessons_of_days/course_occurrence.ts';
import { termLessonsKey } from '../../courses/lessons_of_days/term_lessons.ts';
import { newTermDraft } from '../../courses/term/new_term.ts';
import { checkCourseParams, parseStrictDateField, textOf } from './course_params.ts';
import { editedCourse } from './edited_course.ts';
import { lessonAdjustment } from './edited_lesson.ts';
import { editedTimetable } from './edited_timetable.ts';

export interface CourseOperationResult {
  /** What was found or would change, for the service and for `describeCourseOperationPreview`. */
  readonly result: JsonObject;
  /** Makes the change. Missing where nothing changes. */
  readonly write?: (edit: CourseEdit) => void;
}

/**
 * Limits the difference between the two dates of a lesson search, not the number of lessons.
 */
const mostDays = 366;

/** Carries out what the service asks for. Nothing is stored before somebody calls `write`. */
export class CourseToolExecutor {
  private readonly courses: CourseManager;

  /** `term` is the one that the user speaks of. */
  constructor(
    private readonly services: Services,
    private readonly term: Timetable | null,
  ) {
    this.courses = services.get(courseManagerKey);
  }

  /** Works out an operation. An error has a text for the user. */
  execute(operation: string, allParams: JsonObject): CourseOperationResult {
    // Has to come first: the switch below sends whatever it does not name to adjustLesson, so
    // unknown operations must be stopped here.
    checkCourseParams(operation, allParams);
    // Many models name every field, and mean nothing by null.
    const params = Object.fromEntries(Object.entries(allParams).filter(([, value]) => value !== null));
    // With nulls gone, `'name' in params` means that a value was given, and editedTimetable,
    // editedCourse and adjustLesson rely on that. Nulls inside a list of meetings are still there;
    // readMeetings drops them.
    switch (operation) {
      case 'list_timetables':
        return { result: { timetables: this.courses.timetables.map(term => term.toJson()) } };
      case 'get_timetable':
        return { result: { timetable: this.findTimetable(params).toJson() } };
      case 'create_timetable':
        // A new term starts from a draft for the device's present day. The `true` makes term_start
        // necessary, so the draft's own start is not taken over silently.
        return savedTimetable(
          editedTimetable(newTermDraft(this.services.get(deviceKey).clock.today), params, true),
        );
      case 'update_timetable':
        return savedTimetable(editedTimetable(this.findTimetable(params), params, false));
      case 'delete_timetable':
        return this.deleteTimetable(this.findTimetable(params));
      case 'list_courses':
        return this.listCourses(params);
      case 'get_course':
        return { result: { course: this.findCourse(params).toJson() } };
      case 'create_course':
        return this.createCourse(params);
      case 'update_course':
        return this.updateCourse(params);
      case 'delete_course': {
        const course = this.findCourse(params);
        return { result: { course: course.toJson() }, write: edit => edit.delete(course.uuid) };
      }
      case 'list_course_occurrences':
        return this.listLessons(params);
      case 'list_course_exceptions':
        return this.listExceptions(params);
      case 'delete_course_exception':
        return this.deleteException(params);
      default:
        // adjust_course_occurrence is the one operation left here.
        return this.adjustLesson(params);
    }
  }

  /**
   * A missing timetable_uuid means the term that the user speaks of, which may be null. An id that
   * matches nothing is an error and does not fall back on that term.
   */
  private findTimetable(params: JsonObject): Timetable {
    const uuid = textOf(params, 'timetable_uuid');
    const term = uuid === '' ? this.term : this.courses.timetableById(uuid);
    if (!term) throw new FormatError('未找到课程表，请先选择或创建学期');
    return term;
  }

  private findCourse(params: JsonObject): Course {
    const course = this.courses.courseById(textOf(params, 'course_uuid'));
    if (!course) throw new FormatError('课程不存在，请先查询课程并使用返回的 course_uuid');
    // Of the operations that come here, update_course is the one that may name a timetable_uuid.
    // It has to be the course's own, so an update cannot move a course to another term.
    const termUuid = textOf(params, 'timetable_uuid');
    if (termUuid !== '' && termUuid !== course.timetableUuid) throw new FormatError('课程不属于指定课程表');
    return course;
  }

  /**
   * The counts are taken now, so that the user can read before confirming how many courses and
   * exceptions the term has.
   */
  private deleteTimetable(term: Timetable): CourseOperationResult {
    const { uuid } = term;
    return {
      result: {
        timetable: term.toJson(),
        deleted_course_count: this.courses.coursesOfTimetable(uuid).length,
        deleted_exception_count: this.courses.exceptionsOfTimetable(uuid).length,
      },
      write: edit => edit.delete(uuid),
    };
  }

  private listCourses(params: JsonObject): CourseOperationResult {
    const matcher = new KeywordMatcher(textOf(params, 'keyword'));
    // Here the keyword may match the teacher too, while listLessons compares it with the course
    // name alone.
    const courses = this.courses
      .coursesOfTimetable(this.findTimetable(params).uuid)
      .filter(({ name, teacher }) => matcher.matchesAny([name, teacher]));
    return { result: { courses: courses.map(course => course.toJson()) } };
  }

  private createCourse(params: JsonObject): CourseOperationResult {
    const term = this.findTimetable(params);
    const others = this.courses.coursesOfTimetable(term.uuid);
    // A course of the same name in this term lends its color, so that both look alike. textOf
    // trims the name as editedCourse does, which lets ' 数学 ' find 数学. A readable color among the
    // parameters still wins in editedCourse.
    const namesake = others.find(({ name }) => name === textOf(params, 'name'));
    const colorArgb = namesake?.colorArgb ?? newColor(others).toString(16).toUpperCase();
    return savedCourse(editedCourse(new Course({ uuid: crypto.randomUUID(), colorArgb }), term, params));
  }

  private updateCourse(params: JsonObject): CourseOperationResult {
    const course = this.findCourse(params);
    // New rules have to fit the weeks and periods of the course's own term, which need not be the
    // one that the user speaks of.
    const term = this.findTimetable({ timetable_uuid: course.timetableUuid });
    return savedCourse(editedCourse(course, term, params));
  }

  private listLessons(params: JsonObject): CourseOperationResult {
    const term = this.findTimetable(params);
    const isSaid = (name: string) => textOf(params, name) !== '';
    const start = isSaid('start')
      ? parseStrictDateField(params, 'start')
      : this.courses.courseLocalToday(term);
    // Without an end the search runs to six days after the start: 2027-01-04 gives 2027-01-10.
    const end = isSaid('end') ? parseStrictDateField(params, 'end') : start.addDays(6);
    // Equal dates give 0 and are allowed; an end before the start gives a negative number and is
    // refused.
    const days = end.daysSince(start);
    if (days < 0 || days > mostDays) throw new FormatError(`查询范围必须为 0–${mostDays} 天`);
    const matcher = new KeywordMatcher(textOf(params, 'keyword'));
    const lessons = this.services
      .get(termLessonsKey)
      .lessonsBetween(term, start, end)
      .filter(({ course }) => isOfCourse(params, course.uuid) && matcher.matches(course.name));
    return {
      result: {
        timetable: term.toJson(),
        start: start.formatDateKey(),
        end: end.formatDateKey(),
        occurrences: lessons.map(lesson => courseOccurrenceMap(lesson, term)),
      },
    };
  }

  private listExceptions(params: JsonObject): CourseOperationResult {
    const exceptions = this.courses
      .exceptionsOfTimetable(this.findTimetable(params).uuid)
      .filter(({ courseUuid }) => isOfCourse(params, courseUuid));
    return { result: { exceptions: exceptions.map(exception => this.exceptionMap(exception)) } };
  }

  private deleteException(params: JsonObject): CourseOperationResult {
    const uuid = textOf(params, 'exception_uuid');
    const exception = this.courses.all.find(entity => entity.uuid === uuid);
    // The search above is not limited to exceptions, so without this test the id of a course could
    // be deleted here.
    if (!(exception instanceof CourseException)) throw new FormatError('未找到调课/停课记录，请先查询');
    return { result: { exception: this.exceptionMap(exception) }, write: edit => edit.delete(uuid) };
  }

  /**
   * Adds the course's name, which describeCourseOperationPreview prints above the details. 课程
   * takes its place when the course is not found.
   */
  private exceptionMap(exception: CourseException): JsonObject {
    return {
      ...exception.toJson(),
      name: this.courses.courseById(exception.courseUuid)?.name ?? '课程',
    };
  }

  private adjustLesson(params: JsonObject): CourseOperationResult {
    const lesson = this.services.get(termLessonsKey).findLesson(textOf(params, 'occurrence_key'));
    // A term that is named must be the lesson's own. If none is named, the lesson decides, not the
    // term that the user speaks of.
    const termUuid = textOf(params, 'timetable_uuid') || lesson?.course.timetableUuid;
    if (!lesson || termUuid !== lesson.course.timetableUuid) {
      throw new FormatError('上课实例不存在，请先查询课表并使用 occurrence_key');
    }
    const term = this.findTimetable({ timetable_uuid: termUuid });
    // For a lesson in periods 3–4 and a target_start_period of 5, this gives 5–6, and the 6 goes
    // into the result below. A cancelled lesson has no target periods, so its end becomes
    // undefined there.
    const adjustment = lessonAdjustment(lesson, term, params);
    return {
      result: {
        occurrence: courseOccurrenceMap(lesson, term),
        // The user reads where the lesson ends, too: it keeps its length.
        adjustment: {
          ...params,
          ...('target_start_period' in params && { target_end_period: adjustment.targetPeriods?.[1] }),
        },
      },
      // The bare name is the imported function, not this method.
      write: edit => adjustLesson(edit, lesson, adjustment),
    };
  }
}

/**
 * Without a course_uuid the lessons and exceptions of every course pass.
 */
function isOfCourse(params: JsonObject, uuid: string): boolean {
  return ['', uuid].includes(textOf(params, 'course_uuid'));
}

function savedTimetable(term: Timetable): CourseOperationResult {
  // Courses of every week or every other week continue when the term gets longer.
  const write = (edit: CourseEdit) => edit.saveTimetable(term, { extendWeekPattern: true });
  return { result: { timetable: term.toJson() }, write };
}

/**
 * The preview and `write` share one finished course, so nothing is worked out again after the user
 * has seen it.
 */
function savedCourse(course: Course): CourseOperationResult {
  return { result: { course: course.toJson() }, write: edit => edit.saveCourse(course) };
}

/**
 * Flattens a lesson for the service, which needs occurrence_key to adjust it later. The week is
 * counted from `date`, while original_date is the day that the rule gives. Without times, start
 * and end are left out and has_time is false, which detailsOf turns into a line of its own.
 */
function courseOccurrenceMap(lesson: CourseOccurrence, term: Timetable): JsonObject {
  const { key, course, meeting, ruleDate, date, hasTime, start, end, location, adjustment } = lesson;
  return {
    occurrence_key: key,
    course_uuid: course.uuid,
    timetable_uuid: term.uuid,
    name: course.name,
    teacher: course.teacher,
    date: date.formatDateKey(),
    original_date: ruleDate.formatDateKey(),
    week: term.weekNumberOf(date),
    start_period: meeting.startPeriod,
    end_period: meeting.endPeriod,
    has_time: hasTime,
    ...(hasTime && { start: start.toIso(), end: end.toIso() }),
    location,
    adjusted: adjustment !== null,
  };
}
