import type { Services } from '../../app_state/services.ts';
import type { Apart } from '../../base/record/merge_named.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { mergeTexts } from '../../base/text/merge_texts.ts';
import { readList } from '../../base/text/stored_values.ts';
import type { SaveOutcome } from '../../events/operations/save_event.ts';
import { FieldForm } from '../../form_parts/drafts/field_form.ts';
import { colorDigits } from '../../ui_common/colors/color_texts.ts';
import { failureReason, tellNotStored } from '../../ui_common/feedback/stored_or_told.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { Color } from '../../ui_common/look/color.ts';
import { mergeMeetings } from '../cloud/merge_meetings.ts';
import { followLesson, ruleOfAdjusted } from '../data/continued_rules.ts';
import { Course, CourseMeeting } from '../data/course.ts';
import type { CourseException } from '../data/course_exception.ts';
import { courseManagerKey } from '../data/course_manager.ts';
import { TermPeriods } from '../data/named_periods.ts';
import type { Timetable } from '../data/timetable.ts';
import { buildWeekMask } from '../data/week_mask.ts';
import { trackCourseAction } from '../lessons/course_usage.ts';
import {
  type CourseSlot,
  expandSlotsToMeetings,
  fitSlot,
  groupMeetingsForEditing,
  meetingsOfSlots,
  newSlot,
} from './course_slots.ts';
import { collectCourseSuggestions, locationsOf, teachersOf } from './course_suggestions.ts';
import type { CourseEditorOptions } from './open_course_editor.ts';

interface CourseFields
  extends Pick<
    Course,
    'name' | 'teacher' | 'defaultLocation' | 'notes' | 'remindersMinutesBefore' | 'enabled' | 'skipHolidays'
  > {
  readonly color: Color;
  readonly slots: readonly CourseSlot[];
  /** The ids of cancelled lessons that are to be held after all. */
  readonly heldAgain: readonly string[];
}

const mostSlots = 32;
const usualReminders = [0, 5, 10, 15, 30, 60];

/** The form of one course. */
export class CourseEditorState extends FieldForm<CourseFields> {
  /** The term to which the course belongs. */
  term: Timetable;
  /** The teachers and rooms of all courses of the term, to choose from. */
  teachers: readonly string[] = [];
  locations: readonly string[] = [];
  /** Whether the user has tried to save without a name. */
  isNameMissing = false;
  /** The course as it is stored, once it was saved. */
  savedCourse: Course | null = null;
  private uuid: string;
  /** Whether the user knows that the term is gone, and that saving brings it back. */
  private restoresTerm = false;

  constructor(
    services: Services,
    private readonly options: CourseEditorOptions,
  ) {
    const { term, course, weekday = 1, startPeriod, isRecognized } = options;
    const others = services.get(courseManagerKey).coursesOfTimetable(term.uuid);
    const opened = fieldsOf(course ?? new Course({ uuid: '' }), term);
    super(
      services,
      { kind: isRecognized ? undefined : 'course', noun: '课程', id: course?.uuid },
      course
        ? opened
        : { ...opened, color: newColor(others), slots: [newSlot(term, weekday, { startPeriod })] },
    );
    this.term = term;
    this.readSuggestions();
    this.uuid = course?.uuid ?? crypto.randomUUID();
  }

  override get words(): readonly string[] {
    return [this.fields.name];
  }

  override change(changes: Partial<CourseFields>): void {
    // A change that comes while the form is being saved would be gone with it.
    if (this.isSaving) return;
    super.change(changes);
    if (this.hasTitle) this.isNameMissing = false;
  }

  changeSlot(id: string, changes: Partial<CourseSlot>): void {
    const { slots } = this.fields;
    this.change({ slots: slots.map(slot => (slot.id === id ? { ...slot, ...changes } : slot)) });
  }

  /** Adds a slot on the day after the last one, in the same periods and weeks. */
  addSlot(): void {
    const { slots } = this.fields;
    const last = slots.at(-1);
    if (slots.length >= mostSlots) {
      this.toasts.showWarningToast(`一门课程最多支持 ${mostSlots} 个上课时段`);
      return;
    }
    const weekday = last ? (Math.max(...last.weekdays) % 7) + 1 : 1;
    this.change({ slots: [...slots, newSlot(this.term, weekday, last)] });
  }

  deleteSlot(id: string): void {
    this.change({ slots: this.fields.slots.filter(slot => slot.id !== id) });
  }

  /** The lessons of a slot that were cancelled singly, the first one first, on the days that are chosen now. */
  cancelledLessonsOf(slot: CourseSlot): readonly CourseException[] {
    const { courses, term, uuid, fields } = this;
    const course = courses.courseById(uuid);
    if (!course) return [];
    const bySlot = meetingsOfSlots(fields.slots, this.openedMeetings);
    const ofSlot = bySlot[fields.slots.findIndex(({ id }) => id === slot.id)] ?? [];
    const chosen = { meetings: bySlot.flat() };
    return courses
      .exceptionsOfTimetable(term.uuid)
      .filter(lesson => lesson.courseUuid === uuid && lesson.action === 'cancel')
      .map(lesson => followLesson(term, course, chosen, lesson))
      .filter(lesson => ofSlot.some(rule => rule === ruleOfAdjusted(term, chosen, lesson)))
      .filter(({ originalDate }) => slot.weekMask[term.weekNumberOf(originalDate) - 1] === '1')
      .filter(lesson => !fields.heldAgain.includes(lesson.uuid))
      .sort((a, b) => a.originalDate.daysSince(b.originalDate));
  }

  holdAgain({ uuid }: CourseException): void {
    this.change({ heldAgain: [...this.fields.heldAgain, uuid] });
  }

  /** The reminders to choose from, also those that a file or the assistant has chosen. */
  get offeredReminders(): readonly number[] {
    const stored = [...this.opened.remindersMinutesBefore, ...this.fields.remindersMinutesBefore];
    return [...new Set([...usualReminders, ...stored])].sort((a, b) => a - b);
  }

  /** Whether there are other terms for this course. Only a new one can change its term. */
  get canChooseTerm(): boolean {
    return this.isNew && this.courses.timetables.some(({ uuid }) => uuid !== this.term.uuid);
  }

  chooseTerm(term: Timetable): void {
    this.term = term;
    this.readSuggestions();
    this.restoresTerm = false;
    this.change({ slots: this.fields.slots.map(slot => fitSlot(slot, term)) });
  }

  protected override get isWorthKeeping(): boolean {
    return JSON.stringify(this.fields) !== JSON.stringify(this.opened);
  }

  protected override get draft(): JsonObject {
    const { slots = [], ...others } = this.changes;
    const [meetings, meetingsBefore] = [
      expandSlotsToMeetings(slots, this.openedMeetings),
      this.openedMeetings,
    ].map(rules => rules.map(rule => rule.toJson()));
    const { periodTimes: timesBefore, opened } = this;
    return { ...others, meetings, meetingsBefore, timesBefore, notesBefore: opened.notes };
  }

  protected override takeDraft(draft: JsonObject): void {
    const { meetings, meetingsBefore, timesBefore, notesBefore, ...others } = draft;
    const left = timesBefore === this.periodTimes ? readMeetings(meetings) : [];
    const versions = { mine: left, theirs: this.openedMeetings, previous: readMeetings(meetingsBefore) };
    const merged = this.isNew || left.length === 0 ? left : mergeRules(versions);
    // A new course may have been meant for another term.
    const slots = groupMeetingsForEditing(merged).map(slot => (this.isNew ? fitSlot(slot, this.term) : slot));
    const { notes: mine } = others;
    const hasNotes = typeof mine === 'string' && typeof notesBefore === 'string';
    const notes = hasNotes && mergeTexts({ mine, theirs: this.opened.notes, previous: notesBefore });
    super.takeDraft({
      ...others,
      ...(slots.length > 0 && { slots }),
      ...(hasNotes && { notes }),
    });
  }

  protected override isSound(): boolean {
    const { slots } = this.fields;
    this.isNameMissing = !this.hasTitle;
    this.revision.increment();
    if (this.isNameMissing) return false;
    const reason =
      slots.length === 0
        ? '请至少添加一个上课时间'
        : slots.some(({ weekMask }) => !weekMask.includes('1')) && '每个上课时段至少需要选择一个周次';
    if (reason) this.toasts.showWarningToast(reason);
    return !reason && this.hasTerm();
  }

  protected override async store(): Promise<SaveOutcome> {
    const { courses, isNew, uuid, term, options } = this;
    const known = options.isRecognized ? options.course : courses.courseById(uuid);
    const stored = isNew ? new Course({ uuid, timetableUuid: term.uuid }) : known;
    if (!stored) return 'gone';
    const { color, heldAgain = [], slots: _, notes: __, ...others } = this.changes;
    const course = stored.copyWith({
      ...others,
      ...this.mergedWith(stored),
      colorArgb: color === undefined ? undefined : `FF${colorDigits(color).slice(1)}`,
    });
    if (options.isRecognized) {
      this.savedCourse = course;
      return 'saved';
    }
    await courses.change(edit => {
      edit.saveAll(courses.timetableById(term.uuid) ? [course] : [term, course]);
      for (const lesson of heldAgain) edit.delete(lesson);
    });
    this.savedCourse = courses.courseById(uuid);
    trackCourseAction(this.services, isNew ? 'create' : 'update');
    return 'saved';
  }

  /**
   * What the form changes of the course as it is stored now. Notes that were written and lessons that were moved
   * elsewhere, since the form was opened, stay.
   */
  private mergedWith(stored: Course): Partial<Pick<Course, 'notes' | 'meetings'>> {
    const { changes, opened, openedMeetings: previous, term, isNew } = this;
    const { slots, notes } = changes;
    const known = stored.meetings.filter(({ uuid }) => previous.some(rule => rule.uuid === uuid));
    const meetings = slots && withNamedPeriods(expandSlotsToMeetings(slots, known), term);
    return {
      ...(notes !== undefined && {
        notes: isNew ? notes : mergeTexts({ mine: notes, theirs: stored.notes, previous: opened.notes }),
      }),
      ...(meetings && {
        meetings: isNew ? meetings : mergeRules({ mine: meetings, theirs: stored.meetings, previous }),
      }),
    };
  }

  protected override tellOf(error: unknown, action = '保存'): void {
    tellNotStored(this.services, error, `${action}失败：${failureReason(error)}`);
  }

  protected override becameNew(): void {
    this.uuid = crypto.randomUUID();
  }

  private get courses() {
    return this.services.get(courseManagerKey);
  }

  private get toasts() {
    return this.services.get(toastCenterKey);
  }

  /** The times of all periods. Once they have changed, the slots of a draft mean other hours. */
  private get periodTimes(): string {
    return JSON.stringify(this.term.periods.map(({ id: _, idIndex: __, ...period }) => period));
  }

  private get openedMeetings(): readonly CourseMeeting[] {
    return (!this.isNew && this.options.course?.meetings) || [];
  }

  private readSuggestions(): void {
    const courses = this.courses.coursesOfTimetable(this.term.uuid);
    this.teachers = collectCourseSuggestions(courses, teachersOf);
    this.locations = collectCourseSuggestions(courses, locationsOf);
  }

  /**
   * Whether the course may be saved: nobody would find one without a term. The user is asked once whether to bring it
   * back.
   */
  private hasTerm(): boolean {
    if (this.options.isRecognized || this.restoresTerm || this.courses.timetableById(this.term.uuid))
      return true;
    this.restoresTerm = true;
    this.toasts.showWarningToast('这个学期已被删除，再次保存会重新创建');
    return false;
  }
}

/**
 * Merges the chosen rules with those that are stored. Where nobody else has changed them, they are as they were chosen.
 */
function mergeRules(versions: Apart<readonly CourseMeeting[]>): readonly CourseMeeting[] {
  const textOf = (rules: readonly CourseMeeting[]) => JSON.stringify(rules.map(rule => rule.toJson()));
  const { mine, theirs, previous } = versions;
  return textOf(theirs) === textOf(previous) ? mine : mergeMeetings(versions);
}

function readMeetings(value: unknown): readonly CourseMeeting[] {
  return (readList(value) ?? []).filter(isJsonObject).map(CourseMeeting.fromJson);
}

/** Adds the ids of the periods that the form has shown: their numbers may have changed since. */
function withNamedPeriods(meetings: readonly CourseMeeting[], term: Timetable): readonly CourseMeeting[] {
  const periods = new TermPeriods(term);
  return meetings.map(meeting =>
    meeting.copyWith({ namedPeriods: periods.nameAll(meeting.startPeriod, meeting.endPeriod) }),
  );
}

function fieldsOf(course: Course, { totalWeeks }: Timetable): CourseFields {
  const { name, teacher, defaultLocation, notes, remindersMinutesBefore, enabled, skipHolidays } = course;
  const everyWeek = buildWeekMask(totalWeeks, 'every');
  return {
    ...{ name, teacher, defaultLocation, notes, remindersMinutesBefore, enabled, skipHolidays },
    color: course.colorValue,
    heldAgain: [],
    slots: groupMeetingsForEditing(course.meetings).map(slot => ({
      ...slot,
      weekMask: slot.weekMask || everyWeek,
    })),
  };
}

/** The colours of courses, so ordered that neighbours differ. */
const courseColors: readonly Color[] = [
  0xff4c8ee8, 0xffff9800, 0xff4caf50, 0xff9c27b0, 0xfff44336, 0xff009688, 0xffe91e63, 0xff795548, 0xff3f51b5,
  0xff8bc34a, 0xff00bcd4, 0xffffc107, 0xff673ab7, 0xff607d8b, 0xffff5722, 0xff03a9f4,
];

/** The colour that the fewest courses have. */
export function newColor(others: readonly Course[]): Color {
  const usesOf = (color: Color) => others.filter(({ colorValue }) => colorValue === color).length;
  return courseColors.reduce((best, color) => (usesOf(color) < usesOf(best) ? color : best));
}
