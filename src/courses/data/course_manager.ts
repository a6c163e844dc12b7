import type { DataStore } from '../../app_state/data_store.ts';
import type { ChangeEffects } from '../../app_state/effects.ts';
import { ServiceKey } from '../../app_state/services.ts';
import { RevisionCounter } from '../../base/change/change_notifier.ts';
import { compareTexts } from '../../base/text/compare_texts.ts';
import { DateTime } from '../../base/time/date_time.ts';
import type { Device } from '../../platform/device.ts';
import type { DayChanges } from '../../storage/day_changes.ts';
import { changesToTell, deletedIds, savedItems, withChanges } from '../../storage/item_edit.ts';
import { type RecordKind, RecordStore } from '../../storage/record_store.ts';
import { StoredRecords } from '../../storage/stored_records.ts';
import type { AdjustedLesson, LessonAdjustment } from './adjust_lesson.ts';
import { changedLessonDays } from './changed_lesson_days.ts';
import { Course } from './course.ts';
import { CourseDatabase } from './course_database.ts';
import type { CourseEdit } from './course_edit.ts';
import { type CourseEntity, isReadyForSync } from './course_entity.ts';
import { CourseException } from './course_exception.ts';
import { findPeriodsAgain, type TermChange } from './fit_to_term.ts';
import { TermPeriods } from './named_periods.ts';
import { termsMeant } from './terms_meant.ts';
import { Timetable } from './timetable.ts';

interface CourseManagerNeeds {
  readonly device: Pick<Device, 'databases' | 'preferences' | 'clock'>;
  /** Told on which days the calendar shows other lessons. */
  readonly days: DayChanges;
  readonly effects: ChangeEffects;
}

const selectionKey = 'course_last_selected_timetable_uuid';
const selectionDayKey = 'course_last_selected_on';

/**
 * All terms, their courses and the adjustments of single lessons. Memory follows when the database has a change; one
 * that fails changes nothing.
 */
export class CourseManager extends StoredRecords implements DataStore {
  readonly label = 'CourseManager';
  readonly contents = { 'courses.db': '课程表' };
  /** Rises with every change, also of the term that the user looks at. */
  readonly revision = new RevisionCounter();
  private entities: readonly CourseEntity[] = [];
  private terms: readonly Timetable[] = [];
  private selectedUuid: string | null = null;
  /** The day on which the user has chosen this term here. */
  private selectedOn: string | null = null;
  private readonly database: CourseDatabase;
  protected readonly store: RecordStore<CourseEdit>;

  constructor(private readonly needs: CourseManagerNeeds) {
    super();
    this.database = new CourseDatabase(needs.device.databases);
    this.store = new RecordStore(this.kind(), needs);
  }

  /** Terms, courses and adjustments. The last change comes last. */
  get all(): readonly CourseEntity[] {
    return this.entities;
  }

  /** All terms. Those that begin last come first. */
  get timetables(): readonly Timetable[] {
    return this.terms;
  }

  timetableById(uuid: string): Timetable | null {
    return this.terms.find(term => term.uuid === uuid) ?? null;
  }

  courseById(uuid: string): Course | null {
    const entity = this.entities.find(one => one.uuid === uuid);
    return entity instanceof Course ? entity : null;
  }

  /** The courses of a term, sorted by name. */
  coursesOfTimetable(uuid: string): readonly Course[] {
    return this.entities
      .filter(entity => entity instanceof Course)
      .filter(({ timetableUuid }) => timetableUuid === uuid)
      .sort((a, b) => compareTexts(a.name, b.name));
  }

  /**
   * Whether a term has courses. One without is left over, or just being written: nobody mixes up its lessons with
   * others.
   */
  hasCourses({ uuid }: Timetable): boolean {
    return this.entities.some(entity => entity instanceof Course && entity.timetableUuid === uuid);
  }

  /** The adjustments of a term. The last change comes last. */
  exceptionsOfTimetable(uuid: string): readonly CourseException[] {
    return this.entities
      .filter(entity => entity instanceof CourseException)
      .filter(({ timetableUuid }) => timetableUuid === uuid);
  }

  /**
   * The term that the user looks at. On a later day than that on which it was chosen, it is the one that holds today.
   */
  get currentTimetable(): Timetable | null {
    const isChosenToday = this.selectedOn === this.needs.device.clock.today.formatDateKey();
    return (isChosenToday && this.timetableById(this.selectedUuid ?? '')) || this.timetableByDate;
  }

  /**
   * The term that holds today, else the one that begins last. Of two that hold today, the one that the user has chosen.
   */
  get timetableByDate(): Timetable | null {
    const ofToday = this.terms.filter(term => term.covers(this.courseLocalToday(term)));
    return ofToday.find(({ uuid }) => uuid === this.selectedUuid) ?? ofToday[0] ?? this.terms[0] ?? null;
  }

  /** The terms that somebody means who says no more than these words. They hold on `day`, or today. */
  termsMeant({
    words,
    day,
  }: {
    readonly words?: string;
    readonly day?: DateTime;
  } = {}): readonly Timetable[] {
    const meant = termsMeant(this.terms, term => term.covers(day ?? this.courseLocalToday(term)), words);
    const inUse = meant.filter(term => this.hasCourses(term));
    return inUse.length > 0 ? inUse : meant;
  }

  /** What the clocks of the term show, now or at another moment. */
  timetableLocalNow(term: Timetable, instant = this.needs.device.clock.instant): DateTime {
    return DateTime.inZone(instant, term.zone).asWall();
  }

  courseLocalToday(term: Timetable): DateTime {
    return this.timetableLocalNow(term).date;
  }

  isReadyForSync(entity: CourseEntity): boolean {
    return isReadyForSync(entity, this.entities);
  }

  /** Shows a term, which changes nothing else. The choice is remembered. A term that is gone cannot be chosen. */
  selectTimetable(uuid: string): Promise<void> {
    const { device, effects } = this.needs;
    return this.store.run(async () => {
      if (!this.timetableById(uuid)) return;
      const today = device.clock.today.formatDateKey();
      if (uuid === this.selectedUuid && today === this.selectedOn) return;
      this.selectedUuid = uuid;
      this.selectedOn = today;
      this.revision.increment();
      effects.redrawWidgets('course');
      await device.preferences
        .write({ [selectionKey]: uuid, [selectionDayKey]: today })
        .catch(error => console.error(`[${this.label}]`, error));
    });
  }

  /** Saves a term, and fits its courses and adjustments to its weeks and periods. */
  saveTimetable(
    term: Timetable,
    change?: Pick<TermChange, 'movedPeriods' | 'extendWeekPattern'>,
  ): Promise<void> {
    return this.store.change(edit => edit.saveTimetable(term, change));
  }

  saveCourse(course: Course): Promise<void> {
    return this.store.change(edit => edit.saveCourse(course));
  }

  /** Saves terms with their courses and adjustments: all of them or none. */
  saveTogether(entities: readonly CourseEntity[]): Promise<void> {
    return this.store.change(edit => edit.saveAll(entities));
  }

  /** Saves examples. They count as sent, so that the cloud never hears of them. */
  importCourses(entities: readonly CourseEntity[]): Promise<void> {
    return this.store.change(edit => {
      edit.isExample = true;
      edit.saveAll(entities);
    });
  }

  /** Deletes a term with its courses, a course with its adjustments, or the adjustment of a lesson. */
  deleteEntity(uuid: string): Promise<void> {
    return this.store.change(edit => edit.delete(uuid));
  }

  /** Moves or cancels a lesson. The result takes that back; it is null when there is no such lesson any more. */
  adjustCourseOccurrence(
    lesson: AdjustedLesson,
    adjustment: LessonAdjustment,
  ): Promise<(() => Promise<void>) | null> {
    return this.store.change(async edit => {
      const { adjustLesson } = await import('./adjust_lesson.ts');
      if (!adjustLesson(edit, lesson, adjustment)) return null;
      const { changes } = edit;
      return () => this.store.change(later => later.takeBack(changes));
    });
  }

  /** Makes changes that belong together: all of them are stored or none. */
  change<T>(work: (edit: CourseEdit) => T): Promise<T> {
    return this.store.change(work);
  }

  /** Shows other records without storing them. Only for examples. */
  replaceAll(entities: readonly CourseEntity[]): void {
    this.show(entities);
  }

  private kind(): RecordKind<CourseEdit> {
    const { database } = this;
    const { device, days } = this.needs;
    return {
      kind: 'course',
      label: this.label,
      untold: database.untold,
      read: async () => {
        const entities = await database.loadAll();
        this.selectedUuid = device.preferences.getString(selectionKey);
        this.selectedOn = device.preferences.getString(selectionDayKey);
        this.show(withNamedPeriods(entities));
        days.report();
      },
      newEdit: async () => {
        const { CourseEdit } = await import('./course_edit.ts');
        return new CourseEdit(this.entities, device.clock.instant);
      },
      changesToTell({ changes, all }) {
        const ready = changes.filter(({ after }) => !after || isReadyForSync(after, all));
        return changesToTell('course', ready, ({ before }) => before !== null && before.remoteId !== '');
      },
      write: ({ changes }, statements) =>
        database.write(savedItems(changes), deletedIds(changes), statements),
      show: ({ changes }) => this.show(withChanges(this.entities, changes)),
      changedDays: ({ changes }) => changedLessonDays(changes, this.entities),
      remindedIds: ({ changes }) => changes.map(({ id }) => id),
      isOnWidgets: () => true,
    };
  }

  private show(entities: readonly CourseEntity[]): void {
    this.entities = entities;
    this.terms = entities
      .filter(entity => entity instanceof Timetable)
      .sort((a, b) => b.termStart.compareTo(a.termStart) || compareTexts(a.name, b.name));
    this.revision.increment();
  }
}

/** The records with the ids of their periods, also those of versions of the app that name none. */
function withNamedPeriods(entities: readonly CourseEntity[]): readonly CourseEntity[] {
  const terms = entities.filter(entity => entity instanceof Timetable);
  const periods = new Map(terms.map(term => [term.uuid, new TermPeriods(term)]));
  return entities.map(entity => {
    const ofTerm = entity instanceof Timetable ? undefined : periods.get(entity.timetableUuid);
    return ofTerm && !(entity instanceof Timetable) ? findPeriodsAgain(entity, ofTerm) : entity;
  });
}

export const courseManagerKey = new ServiceKey<CourseManager>('courseManager');
