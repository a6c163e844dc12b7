import type { Services } from '../../app_state/services.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { monthDayText } from '../../calendar_core/days/date_texts.ts';
import type { SaveOutcome } from '../../events/operations/save_event.ts';
import { FieldForm } from '../../form_parts/drafts/field_form.ts';
import type { ConfirmQuestion } from '../../ui_common/dialogs/layer.ts';
import { offerToTakeBack } from '../../ui_common/feedback/change_by_hand.ts';
import { tellWithReason } from '../../ui_common/feedback/stored_or_told.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { CourseAdjustmentScope, LessonAdjustment } from '../data/adjust_lesson.ts';
import type { CourseExceptionAction } from '../data/course_exception.ts';
import { courseManagerKey } from '../data/course_manager.ts';
import { type NamedPeriod, readNamedPeriods, TermPeriods } from '../data/named_periods.ts';
import type { PeriodRange } from '../data/period_range.ts';
import type { Timetable } from '../data/timetable.ts';
import { trackCourseAction } from '../lessons/course_usage.ts';
import { tellGone } from '../lessons/shown_lesson.ts';
import type { CourseOccurrence } from '../lessons_of_days/course_occurrence.ts';

interface AdjustmentFields {
  readonly scope: CourseAdjustmentScope;
  readonly action: CourseExceptionAction;
  /** The day to which the lesson is moved, as its `epochDay`. */
  readonly targetDay: number;
  readonly startPeriod: number;
  readonly endPeriod: number;
  readonly location: string;
  readonly reason: string;
  readonly keepReminders: boolean;
}

interface LessonOfTerm {
  readonly lesson: CourseOccurrence;
  readonly term: Timetable;
}

/** The form that moves or cancels a lesson, all later ones, or the whole course. */
export class LessonAdjustmentSheet extends FieldForm<AdjustmentFields> {
  readonly lesson: CourseOccurrence;
  readonly term: Timetable;
  /** Takes back what was saved. Null when nothing was. */
  private takeBack: (() => Promise<void>) | null = null;

  constructor(services: Services, { lesson, term }: LessonOfTerm) {
    super(services, { kind: 'lesson_adjustment', noun: '课程', id: lesson.key }, fieldsOf(lesson));
    this.lesson = lesson;
    this.term = term;
  }

  override get words(): readonly string[] {
    return [this.lesson.course.name];
  }

  get hasAdjusted(): boolean {
    return this.takeBack !== null;
  }

  get targetDate(): DateTime {
    return DateTime.ofEpochDay(this.fields.targetDay);
  }

  setTargetDate(day: DateTime): void {
    const { termStart, termEnd } = this.term;
    if (this.term.covers(day)) this.change({ targetDay: day.epochDay });
    else {
      const text = `请选择学期内的日期：${monthDayText(termStart)}至${monthDayText(termEnd)}`;
      this.services.get(toastCenterKey).showWarningToast(text);
    }
  }

  /** The periods in which its rules have the lesson. */
  get usualPeriods(): PeriodRange {
    const { course, meeting, parts = [] } = this.lesson;
    const rules = (parts.length > 0 ? parts.map(part => part.meeting) : [meeting]).map(
      ({ uuid }) => course.meetings.find(rule => rule.uuid === uuid) ?? meeting,
    );
    return {
      startPeriod: rules[0]?.startPeriod ?? meeting.startPeriod,
      endPeriod: rules.at(-1)?.endPeriod ?? meeting.endPeriod,
    };
  }

  /** Call it once the sheet is closed: the message belongs to what lay below it. */
  offerToTakeBack(): void {
    const { services, takeBack, lesson, fields } = this;
    if (!takeBack || fields.action !== 'cancel') return;
    offerToTakeBack(services, `“${lesson.course.name}”已停课`, takeBack);
  }

  protected override get givingUpQuestion(): ConfirmQuestion {
    return { ...super.givingUpQuestion, title: '放弃调整？', message: '对这节课的调整还没有保存。' };
  }

  /** What was typed, with the periods that its numbers mean: these may have other numbers by the time it is read. */
  protected override get draft(): JsonObject {
    return { ...this.changes, namedPeriods: this.namedPeriods };
  }

  protected override takeDraft({ namedPeriods, ...draft }: JsonObject): void {
    const [periods, named] = [new TermPeriods(this.term), readNamedPeriods(namedPeriods)];
    const numbers = ['startPeriod', 'endPeriod'].flatMap(name => {
      const number = draft[name];
      return typeof number === 'number' ? [[name, periods.find(number, named).index] as const] : [];
    });
    super.takeDraft({ ...draft, ...Object.fromEntries(numbers) });
  }

  protected override async store(): Promise<SaveOutcome> {
    if (this.isAsItWas) return 'saved';
    const { services, lesson, fields } = this;
    const courses = services.get(courseManagerKey);
    this.takeBack = await courses.adjustCourseOccurrence(lesson, this.adjustment);
    if (this.takeBack) trackCourseAction(services, 'adjust', { scope: fields.scope });
    // Without the lesson there is nothing left to adjust, and the sheet closes too.
    else tellGone(services);
    return 'saved';
  }

  protected override tellOf(error: unknown): void {
    tellWithReason(this.services, error, '保存调整失败');
  }

  /**
   * Whether there is nothing to store. Another scope alone says nothing of a lesson that is held as usual, and a reason
   * belongs to a single lesson.
   */
  private get isAsItWas(): boolean {
    const { lesson, fields, changes } = this;
    const isSingle = fields.scope === 'occurrence';
    const { scope: _, action: __, reason, keepReminders, ...place } = changes;
    const isExplained = isSingle && (reason !== undefined || keepReminders !== undefined);
    const isAdjusted = lesson.adjustment !== null && Object.keys(changes).length > 0;
    return fields.action !== 'cancel' && !isAdjusted && !isExplained && Object.keys(place).length === 0;
  }

  /** The chosen periods, by the numbers that the term had when the form was opened. */
  private get namedPeriods(): readonly NamedPeriod[] {
    const { startPeriod, endPeriod } = this.fields;
    const numbers = this.term.periods.map(({ index }) => index);
    return new TermPeriods(this.term).nameAll(
      ...numbers.filter(number => number >= startPeriod && number <= endPeriod),
    );
  }

  private get adjustment(): LessonAdjustment {
    const { scope, action, startPeriod, endPeriod, location, reason, keepReminders } = this.fields;
    if (action === 'cancel') return { scope, action, reason: reason.trim(), keepReminders };
    const { lesson, targetDate, usualPeriods: usual } = this;
    const { course, meeting, ruleDate } = lesson;
    const isInUsualPeriods = startPeriod === usual.startPeriod && endPeriod === usual.endPeriod;
    const room = location.trim();
    return {
      ...{ scope, action, reason: reason.trim(), keepReminders },
      // Stores nothing that is as usual: it then follows when the course is changed.
      targetDate: scope === 'occurrence' && targetDate.isSameDay(ruleDate) ? undefined : targetDate,
      ...(!isInUsualPeriods && {
        targetPeriods: [startPeriod, endPeriod],
        namedPeriods: this.namedPeriods,
      }),
      targetLocation: room === (meeting.location || course.defaultLocation) ? '' : room,
    };
  }
}

/** The fields for a lesson as it is held by now. */
function fieldsOf({ date, meeting, location, adjustment }: CourseOccurrence): AdjustmentFields {
  return {
    scope: 'occurrence',
    action: adjustment?.action ?? 'reschedule',
    targetDay: date.epochDay,
    startPeriod: meeting.startPeriod,
    endPeriod: meeting.endPeriod,
    location,
    reason: adjustment?.reason ?? '',
    keepReminders: adjustment?.keepReminders ?? true,
  };
}
