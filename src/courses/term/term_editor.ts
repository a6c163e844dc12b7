import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { shortened } from '../../base/text/shortened.ts';
import { readList } from '../../base/text/stored_values.ts';
import type { ClockTime } from '../../base/time/clock_time.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import type { SaveOutcome } from '../../events/operations/save_event.ts';
import { FieldForm } from '../../form_parts/drafts/field_form.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { failureReason, tellNotStored } from '../../ui_common/feedback/stored_or_told.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { CourseMeeting } from '../data/course.ts';
import { courseManagerKey } from '../data/course_manager.ts';
import { validatePeriodTimes } from '../data/period_times.ts';
import { PeriodTime, type Timetable } from '../data/timetable.ts';
import { trackCourseAction } from '../lessons/course_usage.ts';
import { newTermDraft } from './new_term.ts';
import type { TermEditorOptions } from './open_term_editor.ts';
import { timesBeside, timesFrom, timesInPlace, timesUntil, withTimes } from './period_times.ts';

interface TermFields {
  readonly name: string;
  /** The first day of the term, as its `epochDay`. */
  readonly startDay: number;
  readonly totalWeeks: number;
  readonly weekStart: number;
  readonly timezone: string;
  readonly reminderMinutesBefore: number;
  /** Whether the periods have times. While this is off they keep theirs, but are saved without them. */
  readonly hasPeriodTimes: boolean;
  /** The periods in their order. Each keeps the number that it had: by it, its lessons find it again. */
  readonly periods: readonly PeriodTime[];
}

const mostPeriods = 32;
const mostNamed = 3;

/** The form of one term. */
export class TermEditor extends FieldForm<TermFields> {
  /** The term as it was saved. */
  saved: Timetable | null = null;
  /** The term as it was opened, with what the form does not show. */
  private term: Timetable;

  constructor(
    services: Services,
    private readonly options: TermEditorOptions,
  ) {
    const { term: given } = options;
    const stored = services.get(courseManagerKey).timetableById(given?.uuid ?? '');
    const term = stored ?? given ?? newTermDraft(services.get(deviceKey).clock.today);
    const isProposed = given !== undefined && !stored;
    super(
      services,
      { kind: isProposed ? undefined : 'term', noun: '学期', id: stored?.uuid },
      fieldsOf(term),
    );
    this.term = term;
  }

  override get words(): readonly string[] {
    return [this.fields.name];
  }

  get termStart(): DateTime {
    return DateTime.ofEpochDay(this.fields.startDay);
  }

  /** The last day of the last teaching week. */
  get termEnd(): DateTime {
    return this.firstWeekStart.addDays(this.fields.totalWeeks * 7 - 1);
  }

  /** The first day of week 1. Where a term begins on a Sunday, that week may be over on the next day. */
  get firstWeekStart(): DateTime {
    const { weekStart } = this.fields;
    return this.term.copyWith({ termStart: this.termStart, weekStart }).firstWeekStart;
  }

  /** The zone of the term, or that of the device where the term names none. */
  get zone(): { readonly id: string; readonly isSystem: boolean } {
    const system = deviceTimeZone().name;
    const id = this.fields.timezone.trim();
    const isSystem = ['', 'system', system].includes(id);
    return { id: isSystem ? system : id, isSystem };
  }

  renamePeriod(period: PeriodTime, name: string): void {
    this.changePeriod(period, { name });
  }

  addPeriod(): void {
    const { periods, hasPeriodTimes } = this.fields;
    const last = periods.at(-1);
    const times = timesBeside(last, undefined);
    const isDayOver = hasPeriodTimes && last?.hasTimes && times.start === '';
    if (isDayOver && periods.length < mostPeriods) this.warn('当天已没有可添加的节次时间');
    else this.insertPeriod(periods.length, { name: nextName(periods), ...times });
    if (!last) this.change({ hasPeriodTimes: true });
  }

  insertPeriodAfter(period: PeriodTime): void {
    const { periods } = this.fields;
    const at = periods.indexOf(period) + 1;
    this.insertPeriod(at, { name: '新节次', ...timesBeside(period, periods[at]) });
  }

  removePeriod(period: PeriodTime): void {
    const periods = this.fields.periods.filter(({ index }) => index !== period.index);
    this.change({ periods });
    this.tellWhereLessonsGo(period, periods);
  }

  setPeriodTimesEnabled(hasPeriodTimes: boolean): void {
    const { periods } = this.fields;
    this.change({ hasPeriodTimes, periods: hasPeriodTimes ? withTimes(periods) : periods });
  }

  /** Gives a period times. The others stay as they are. */
  givePeriodTimes(period: PeriodTime): void {
    const { periods } = this.fields;
    this.changePeriod(period, timesInPlace(periods, periods.indexOf(period)));
  }

  setPeriodStart(period: PeriodTime, time: ClockTime): void {
    this.changePeriod(period, timesFrom(period, time));
  }

  setPeriodEnd(period: PeriodTime, time: ClockTime): void {
    this.changePeriod(period, timesUntil(period, time));
  }

  /** Deletes the term with its courses, if the user agrees. True when it is gone. */
  async deleteTerm(): Promise<boolean> {
    const { services, term } = this;
    if (this.isNew || this.isBusy) return false;
    const message = `“${shortened(term.name, 20)}”下的课程和调课记录会一并删除。`;
    if (!(await services.get(presenterKey).showDeleteConfirmDialog(message, '删除学期？'))) return false;
    return this.finish('删除', async () => {
      await this.courses.deleteEntity(term.uuid);
      trackCourseAction(services, 'timetable_delete');
      return 'saved';
    });
  }

  protected override get isWorthKeeping(): boolean {
    return JSON.stringify(this.fields) !== JSON.stringify(this.opened);
  }

  protected override get draft(): JsonObject {
    const toJson = (period: PeriodTime) => period.toJson();
    const periods = this.changes.periods?.map(toJson);
    return { ...this.changes, periods, openedPeriods: this.opened.periods.map(toJson) };
  }

  protected override takeDraft(draft: JsonObject): void {
    const periods = readPeriods(draft.periods);
    // The draft has changed the periods that the term had at that time: they tell what has become of each.
    if (periods) this.opened = { ...this.opened, periods: readPeriods(draft.openedPeriods) ?? [] };
    super.takeDraft({ ...draft, periods: periods ?? undefined });
  }

  protected override isSound(): boolean {
    const problem = this.hasTitle ? validatePeriodTimes(this.writtenPeriods) : '请输入学期名称';
    if (problem) this.warn(problem);
    return !problem;
  }

  protected override tellOf(error: unknown, action = '保存'): void {
    tellNotStored(this.services, error, `${action}失败：${failureReason(error)}`);
  }

  protected override becameNew(): void {
    this.term = this.term.copyWith({ uuid: crypto.randomUUID() });
  }

  protected override async store(): Promise<SaveOutcome> {
    const extendWeekPattern = await this.askForWeekPattern();
    if (extendWeekPattern === null) return 'refused';
    const stored = this.isNew ? this.term : this.courses.timetableById(this.term.uuid);
    if (!stored) return 'gone';
    if (this.hasChangedPeriods && !this.isNew && !this.knowsPeriodsOf(stored)) return 'refused';
    const term = stored.copyWith(this.written);
    const change = { extendWeekPattern, movedPeriods: this.movedPeriods };
    const { save } = this.options;
    if (save) save(term, change);
    else {
      await this.courses.saveTimetable(term, change);
      trackCourseAction(this.services, 'timetable_save');
    }
    this.saved = save ? term : this.courses.timetableById(term.uuid);
    return 'saved';
  }

  private get courses() {
    return this.services.get(courseManagerKey);
  }

  private get hasChangedPeriods(): boolean {
    const { periods, hasPeriodTimes } = this.changes;
    return periods !== undefined || hasPeriodTimes !== undefined;
  }

  private get written(): Parameters<Timetable['copyWith']>[0] {
    const { startDay, hasPeriodTimes, periods, ...others } = this.changes;
    return {
      ...others,
      termStart: startDay === undefined ? undefined : DateTime.ofEpochDay(startDay),
      periods: this.hasChangedPeriods ? this.writtenPeriods : undefined,
    };
  }

  private get writtenPeriods(): readonly PeriodTime[] {
    const { periods, hasPeriodTimes } = this.fields;
    return periods.map((period, at) =>
      period.copyWith({
        index: at + 1,
        name: period.name.trim() || `第${at + 1}节`,
        ...(!hasPeriodTimes && { start: '', end: '' }),
      }),
    );
  }

  private get movedPeriods(): ReadonlyMap<number, number> | undefined {
    if (!this.hasChangedPeriods) return undefined;
    return new Map(this.fields.periods.map(({ index }, at) => [index, at + 1]));
  }

  /**
   * Asks whether courses of every or every other week are held in the weeks that are new. Null: the user turned away.
   */
  private async askForWeekPattern(): Promise<boolean | null> {
    const { totalWeeks } = this.changes;
    const before = this.courses.timetableById(this.term.uuid)?.totalWeeks;
    if (before === undefined || totalWeeks === undefined || before === totalWeeks) return false;
    return this.services.get(presenterKey).showChoiceDialog({
      title: '学期周数已变化',
      message: `学期由 ${before} 周调整为 ${totalWeeks} 周。新增周次是否延续“每周/单双周”规则？`,
      choices: [
        { value: true, label: '延续原规则' },
        { value: false, label: '新增周不上课' },
      ],
    });
  }

  /**
   * Whether the stored periods are those with which the form was opened. Else the lessons would be moved by numbers
   * that mean other periods by now: the form shows the stored ones first.
   */
  private knowsPeriodsOf({ periods }: Timetable): boolean {
    const isKnown = periodTexts(periods) === periodTexts(this.opened.periods);
    if (!isKnown) {
      this.opened = { ...this.opened, periods };
      this.change({ periods });
      this.warn('节次刚在别处改过，已换成最新的，请核对后再保存');
    }
    return isKnown;
  }

  private tellWhereLessonsGo({ index }: PeriodTime, left: readonly PeriodTime[]): void {
    const isLost = ({ startPeriod: first, endPeriod: last }: CourseMeeting) =>
      first <= index && last >= index && !left.some(period => period.index >= first && period.index <= last);
    const names = this.courses
      .coursesOfTimetable(this.term.uuid)
      .filter(({ meetings }) => meetings.some(isLost))
      .map(({ name }) => `「${name}」`);
    const heir = left.findLast(period => period.index < index) ?? left[0];
    if (names.length === 0 || !heir) return;
    const others = names.length > mostNamed ? `等 ${names.length} 门课` : '';
    this.warn(`保存后，${names.slice(0, mostNamed).join('')}${others}改在「${heir.name}」上`);
  }

  private insertPeriod(at: number, values: Pick<PeriodTime, 'name' | 'start' | 'end'>): void {
    const { periods } = this.fields;
    if (periods.length >= mostPeriods) {
      this.warn(`最多支持 ${mostPeriods} 个节次`);
      return;
    }
    // The number is new, also beside those of removed periods, whose lessons would find it.
    const index = Math.max(0, ...[...this.opened.periods, ...periods].map(period => period.index)) + 1;
    this.change({ periods: periods.toSpliced(at, 0, new PeriodTime({ index, ...values })) });
  }

  private changePeriod(period: PeriodTime, changes: Parameters<PeriodTime['copyWith']>[0]): void {
    const { periods } = this.fields;
    this.change({
      periods: periods.map(other => (other.index === period.index ? other.copyWith(changes) : other)),
    });
  }

  private warn(text: string): void {
    this.services.get(toastCenterKey).showWarningToast(text);
  }
}

function fieldsOf(term: Timetable): TermFields {
  const { name, termStart, totalWeeks, weekStart, timezone, reminderMinutesBefore, periods } = term;
  return {
    ...{ name, totalWeeks, weekStart, timezone, reminderMinutesBefore, periods },
    startDay: termStart.epochDay,
    hasPeriodTimes: periods.some(({ hasTimes }) => hasTimes),
  };
}

function readPeriods(value: unknown): readonly PeriodTime[] | null {
  return readList(value)?.filter(isJsonObject).map(PeriodTime.fromJson) ?? null;
}

/** What the user sees of the periods. */
function periodTexts(periods: readonly PeriodTime[]): string {
  return JSON.stringify(periods.map(({ index, name, start, end }) => [index, name, start, end]));
}

/** The name of a new period, after the highest of 第1节, 第2节 ... */
function nextName(periods: readonly PeriodTime[]): string {
  const numbers = periods.map(({ name }) => Number(/^第\s*(\d+)\s*节$/.exec(name.trim())?.[1] ?? 0));
  return `第${(Math.max(0, ...numbers) || periods.length) + 1}节`;
}
