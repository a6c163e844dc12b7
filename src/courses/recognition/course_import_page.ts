import { AiServiceClient } from '../../ai_client/ai_service_client.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { RevisionCounter } from '../../base/change/change_notifier.ts';
import type { PickedFile } from '../../platform/files.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { failureReason, tellWithReason } from '../../ui_common/feedback/stored_or_told.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import type { CourseMeeting } from '../data/course.ts';
import { courseManagerKey } from '../data/course_manager.ts';
import { fitCourse, type TermChange } from '../data/fit_to_term.ts';
import { validatePeriodTimes } from '../data/period_times.ts';
import type { Timetable } from '../data/timetable.ts';
import { openCourseEditor } from '../editor/open_course_editor.ts';
import { trackCourseAction } from '../lessons/course_usage.ts';
import { newTermDraft } from '../term/new_term.ts';
import { openTermEditor } from '../term/open_term_editor.ts';
import { CourseTidyService, needsTidy } from './course_tidy_service.ts';
import { coursesToStore } from './courses_to_store.ts';
import type { RecognitionResult, RecognizedCourse } from './recognition_result.ts';
import { recognizeTimetableImage } from './recognize_timetable_image.ts';

interface CourseImportProps {
  readonly services: Services;
  readonly picture: PickedFile;
  /** The term that the user looks at. The new one begins on the same day. */
  readonly currentTerm: Timetable | null;
}

export interface ImportSummary {
  /** The term that holds the courses now. */
  readonly term: Timetable;
  /** How many of the chosen courses were stored. */
  readonly imported: number;
  readonly skipped: number;
}

/** The timetable in a picture, to be checked and corrected before it becomes a term. */
interface Preview extends Pick<RecognitionResult, 'courses' | 'messages'> {
  /** The term with the periods of the picture. It is not stored yet. */
  readonly term: Timetable;
}

/** The state of the page on which a picture becomes a new term. */
export class CourseImportPage extends ViewState<CourseImportProps> {
  /** Rises with each change, for views that lie over the page. */
  readonly changes = new RevisionCounter();
  preview: Preview | null = null;
  /** Why there is no preview. */
  failure = '';
  /** Whether the picture is being read. */
  isBusy = true;
  /** Whether teachers and rooms of the preview are still being sorted out. */
  isTidying = false;
  isImporting = false;
  /** Whether the user has corrected something. */
  private isChanged = false;
  /** The last reading, of which there is only one at a time. */
  private run: AbortController | null = null;
  /** The uuids of courses that the user has seen in a form: these stay as they were left there. */
  private readonly correctedCourses = new Set<string>();

  override start(): void {
    if (!this.run) void this.startRecognition();
  }

  override stop(): void {
    if (this.isGone) this.run?.abort();
  }

  override closedUnseen(): void {
    this.run?.abort();
  }

  /** Reads the picture, or reads it once more: the old preview then stays until there is a new one. */
  async startRecognition(): Promise<void> {
    const { services, picture } = this.props;
    this.run?.abort();
    const run = new AbortController();
    this.run = run;
    this.update(() => {
      this.isBusy = true;
      this.isTidying = false;
      this.failure = '';
    });
    const draft = this.buildDraftTerm();
    try {
      const result = await recognizeTimetableImage(services, picture, draft.totalWeeks, run.signal);
      if (run.signal.aborted) return;
      this.correctedCourses.clear();
      this.isChanged = false;
      this.update(() => {
        this.preview = { ...result, term: draft.copyWith({ periods: result.periods }) };
        this.isTidying = result.courses.some(needsTidy);
        this.isBusy = false;
      });
      await this.tidy(result.courses, run.signal);
    } catch (error) {
      if (!run.signal.aborted) this.showFailure(error);
    }
  }

  async confirmRerecognition(): Promise<void> {
    const isSure = await this.props.services.get(presenterKey).showConfirmDialog({
      title: '重新识别课表',
      message: '识别成功后会替换当前预览及其中的手动修改，已保存的课程不受影响。',
      confirmLabel: '重新识别',
    });
    if (isSure && !this.isGone) await this.startRecognition();
  }

  /** Whether the page may be closed. It asks first, so that corrections are not lost by a slip. */
  async mayClose(): Promise<boolean> {
    if (this.isImporting) return false;
    if (!this.isChanged) return true;
    return this.props.services.get(presenterKey).showConfirmDialog({
      ...{ title: '放弃修改？', message: '对识别结果的修改还没有导入。' },
      ...{ confirmLabel: '放弃', cancelLabel: '继续编辑', destructive: true },
    });
  }

  get selectedCourses(): readonly RecognizedCourse[] {
    return this.preview?.courses.filter(({ selected }) => selected) ?? [];
  }

  /** What the user is asked to check. */
  get messages(): readonly string[] {
    const { messages = [], term } = this.preview ?? {};
    const untimed = term?.periods.filter(({ hasTimes }) => !hasTimes).length ?? 0;
    const ofPeriods = `${untimed} 个节次未识别到具体时间，将仅按节次导入，不会显示在普通日历或创建提醒`;
    return untimed > 0 && !this.periodProblem ? [...messages, ofPeriods] : messages;
  }

  /** Why the periods cannot be stored as they are. */
  get periodProblem(): string | null {
    return this.preview && validatePeriodTimes(this.preview.term.periods);
  }

  select(uuids: readonly string[], selected: boolean): void {
    this.changeCourses(one => (uuids.includes(one.course.uuid) ? { ...one, selected } : one));
  }

  async editCourse(uuid: string): Promise<void> {
    const { preview } = this;
    const course = preview?.courses.find(one => one.course.uuid === uuid)?.course;
    if (!preview || !course) return;
    this.correctedCourses.add(uuid);
    const { services } = this.props;
    const edited = await openCourseEditor(services, { term: preview.term, course, isRecognized: true });
    if (!edited) return;
    this.isChanged = true;
    this.changeCourses(one => (one.course.uuid === uuid ? { ...one, course: edited } : one));
  }

  /** Opens the form of the term: its name, its days and its periods. */
  async editTerm(): Promise<void> {
    if (!this.preview) return;
    await openTermEditor(this.props.services, {
      term: this.preview.term,
      insertsPeriods: true,
      save: (term, change) => this.takeTerm(term, change),
    });
  }

  /**
   * Stores the term with the chosen courses: all of it or nothing. Null when nothing was stored: the user knows why, or
   * has turned away.
   */
  async importCourses(): Promise<ImportSummary | null> {
    if (this.isImporting || this.selectedCourses.length === 0) return null;
    if (this.periodProblem) {
      await this.editTerm();
      return null;
    }
    if (this.preview?.term.name === '') await this.editTerm();
    if (this.isGone || !this.preview?.term.name) return null;
    const { services } = this.props;
    const { term } = this.preview;
    // Stops the service: what it says from now on comes too late.
    this.run?.abort();
    this.update(() => {
      this.isImporting = true;
      this.isTidying = false;
    });
    try {
      const chosen = this.selectedCourses;
      const { courses, skipped } = coursesToStore(chosen, term);
      await services.get(courseManagerKey).saveTogether([term, ...courses]);
      trackCourseAction(services, 'import', { format: 'photo' });
      return { term, imported: chosen.length - skipped, skipped };
    } catch (error) {
      tellWithReason(services, error, '导入课程失败');
      return null;
    } finally {
      this.update(() => {
        this.isImporting = false;
      });
    }
  }

  protected override update(change?: () => void): void {
    super.update(change);
    this.changes.increment();
  }

  private async tidy(courses: readonly RecognizedCourse[], signal: AbortSignal): Promise<void> {
    const { services } = this.props;
    const service = new CourseTidyService(AiServiceClient.of(services), services.get(deviceKey).clock);
    const { courses: tidied, message } = await service.tidy(courses, signal);
    if (signal.aborted) return;
    const texts = new Map(tidied.map(({ course }) => [course.uuid, course]));
    this.isTidying = false;
    if (message) this.addMessage(message);
    this.changeCourses(one => {
      const found = texts.get(one.course.uuid);
      if (!found || this.correctedCourses.has(found.uuid)) return one;
      // The meetings stay: they may have moved to other periods meanwhile.
      const { name, teacher, defaultLocation, notes } = found;
      return { ...one, course: one.course.copyWith({ name, teacher, defaultLocation, notes }) };
    });
  }

  private showFailure(error: unknown): void {
    if (this.preview) this.addMessage('本次识别未完成，已保留当前预览，可继续校对和导入。');
    else this.failure = failureReason(error);
    this.update(() => {
      this.isBusy = false;
    });
  }

  private addMessage(message: string): void {
    const { preview } = this;
    if (!preview) return;
    this.preview = { ...preview, messages: [...new Set([...preview.messages, message])] };
  }

  private changeCourses(change: (course: RecognizedCourse) => RecognizedCourse): void {
    const { preview } = this;
    this.update(() => {
      this.preview = preview && { ...preview, courses: preview.courses.map(change) };
    });
  }

  /** Takes over the edited term. Lessons stay in their periods; those of a period that was deleted go with it. */
  private takeTerm(term: Timetable, { movedPeriods }: TermChange): void {
    this.isChanged = true;
    const weeksBefore = this.preview?.term.totalWeeks;
    const change = { movedPeriods, weeksBefore, extendWeekPattern: true };
    const isKept = ({ startPeriod, endPeriod }: CourseMeeting) =>
      !movedPeriods || [...movedPeriods.keys()].some(period => startPeriod <= period && period <= endPeriod);
    this.changeCourses(({ course, ...others }) => {
      const kept = course.copyWith({ meetings: course.meetings.filter(isKept) });
      return { ...others, course: fitCourse(kept, term, change) };
    });
    this.update(() => {
      this.preview = this.preview && { ...this.preview, term };
    });
  }

  /** A new term, with the days and weeks of the one that the user looks at. */
  private buildDraftTerm(): Timetable {
    const { services, currentTerm } = this.props;
    const draft = newTermDraft(services.get(deviceKey).clock.today);
    if (!currentTerm) return draft;
    const { termStart, totalWeeks, weekStart, timezone } = currentTerm;
    return draft.copyWith({ termStart, totalWeeks, weekStart, timezone });
  }
}
