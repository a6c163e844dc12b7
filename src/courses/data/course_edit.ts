import { DateTime } from '../../base/time/date_time.ts';
import { type ItemChange, ItemEdit, withChanges } from '../../storage/item_edit.ts';
import { RefusedChangeError } from '../../storage/refused_change_error.ts';
import { followLesson } from './continued_rules.ts';
import { Course } from './course.ts';
import { type CourseEntity, ownersOf } from './course_entity.ts';
import { CourseException } from './course_exception.ts';
import {
  findPeriodsAgain,
  fitCourse,
  fitException,
  periodNumbersOf,
  type TermChange,
  withPeriodIds,
} from './fit_to_term.ts';
import { TermPeriods } from './named_periods.ts';
import { isValidTermReminder, Timetable } from './timetable.ts';

/** Changes of terms, courses and adjustments that belong together. */
export class CourseEdit extends ItemEdit<CourseEntity> {
  /** Whether the records are examples, of which the cloud does not hear. */
  isExample = false;

  constructor(
    private readonly entities: readonly CourseEntity[],
    private readonly now: number,
  ) {
    const byUuid = new Map(entities.map(entity => [entity.uuid, entity]));
    super(uuid => byUuid.get(uuid));
  }

  /** All records, with the changes made so far. */
  get all(): readonly CourseEntity[] {
    return withChanges(this.entities, this.changes);
  }

  find(uuid: string): CourseEntity | null {
    return this.current(uuid) ?? null;
  }

  findTimetable(uuid: string): Timetable | null {
    const entity = this.current(uuid);
    return entity instanceof Timetable ? entity : null;
  }

  findCourse(uuid: string): Course | null {
    const entity = this.current(uuid);
    return entity instanceof Course ? entity : null;
  }

  /** The adjustments of all lessons of a course. */
  exceptionsOf(course: Course): readonly CourseException[] {
    return this.partsOf(course.uuid).filter(entity => entity instanceof CourseException);
  }

  /** Saves terms first, since what belongs to them is fitted to them. */
  saveAll(entities: readonly CourseEntity[]): void {
    for (const entity of entities) if (entity instanceof Timetable) this.saveTimetable(entity);
    for (const entity of entities) {
      if (entity instanceof Course) this.saveCourse(entity);
      if (entity instanceof CourseException) this.saveException(entity);
    }
  }

  /** Saves a term. All its courses go to the cloud with it, which reminds of their lessons. */
  saveTimetable(term: Timetable, change: TermChange = {}): void {
    const name = term.name.trim();
    if (name === '') throw new RefusedChangeError('请输入学期名称');
    if (!isValidTermReminder(term.reminderMinutesBefore)) throw new RefusedChangeError('无效的学期提醒设置');
    const before = this.findTimetable(term.uuid);
    const today = DateTime.inZone(this.now, (before ?? term).zone).asWall().date;
    const createdOn = before ? before.createdOn : today;
    // While a term is being set up, new times hold for all its lessons, also for past ones.
    const isNew = createdOn?.isSameDay(today) || !before?.termStart.isBefore(today);
    const named = term.copyWith({ name, createdOn });
    const numbered = withPeriodIds(named, before, change, isNew ? null : today);
    this.put(numbered);
    for (const part of this.partsOf(term.uuid)) {
      if (part instanceof Course) {
        this.put(fitCourse(part, numbered, { weeksBefore: before?.totalWeeks, ...change }));
      }
      if (part instanceof CourseException) {
        const fitted = fitException(part, numbered, change);
        if (fitted !== part) this.put(fitted);
      }
    }
  }

  saveCourse(course: Course): void {
    const term = this.findTimetable(course.timetableUuid);
    // The cloud gets a new term with its first course.
    if (term?.remoteId === '') this.put(term, term.updatedAtMs);
    const before = this.findCourse(course.uuid);
    const fitted = term ? fitCourse(inPeriodsOf(term, course), term) : course;
    this.put(fitted);
    if (!before || !term) return;
    for (const exception of this.exceptionsOf(course)) {
      const moved = followLesson(term, before, fitted, exception);
      if (moved !== exception) this.saveException(moved);
    }
  }

  saveException(exception: CourseException): void {
    const term = this.findTimetable(exception.timetableUuid);
    this.put(term ? fitException(inPeriodsOf(term, exception), term) : exception);
    this.touchCourse(exception.courseUuid);
  }

  /** Deletes a record with all that belongs to it, also where the record itself is gone. */
  delete(uuid: string): void {
    const entity = this.current(uuid);
    // The term is deleted last: until others hear of that, its courses are no new ones to them.
    const parts = this.partsOf(uuid).toSorted(
      (a, b) => Number(a instanceof Timetable) - Number(b instanceof Timetable),
    );
    for (const part of parts) this.note(part.uuid, null, true);
    if (entity instanceof CourseException) this.touchCourse(entity.courseUuid);
  }

  /** Stores a deleted term again, without what was in it. */
  bringBack(term: Timetable): void {
    this.put(term);
  }

  /** Stores a record as it is, in place of what is stored; null removes it. Nobody else hears of it. */
  take(uuid: string, entity: CourseEntity | null): void {
    this.note(uuid, entity, false);
  }

  /**
   * Leads each lesson to its period, whatever number that has by now: terms and lessons come from several devices.
   * Where this device has numbered the periods anew, the others hear of it.
   */
  findPeriodsAgain(): void {
    for (const term of this.all) {
      if (!(term instanceof Timetable)) continue;
      const periods = new TermPeriods(term);
      for (const part of this.partsOf(term.uuid)) {
        if (part instanceof Timetable) continue;
        const found = findPeriodsAgain(part, periods);
        if (found === part) continue;
        const isMoved = periodNumbersOf(found) !== periodNumbersOf(part);
        if (isMoved && part.isSync && !term.isSync) this.put(found);
        else this.take(part.uuid, found);
      }
    }
  }

  /** Undoes changes. Refuses when something of them was changed again since. */
  takeBack(changes: readonly ItemChange<CourseEntity>[]): void {
    const contentOf = (entity: CourseEntity | null = null) => JSON.stringify(entity?.toJson());
    const changed = changes.filter(({ before, after }) => contentOf(before) !== contentOf(after));
    if (changed.some(({ id, after }) => contentOf(this.current(id)) !== contentOf(after))) {
      throw new RefusedChangeError('这节课程已被调整或删除');
    }
    for (const { id, before } of changed) if (!before) this.delete(id);
    this.saveAll(changed.flatMap(({ before }) => before ?? []));
  }

  /** Sends a course to the cloud anew, which must know when its lessons remind. */
  private touchCourse(uuid: string): void {
    const course = this.findCourse(uuid);
    if (course) this.put(course);
  }

  /** The records that belong to this one, itself included. */
  private partsOf(uuid: string): readonly CourseEntity[] {
    return this.all.filter(entity => ownersOf(entity).includes(uuid));
  }

  private put(entity: CourseEntity, updatedAtMs = this.now): void {
    const stamped = entity.copyWith({
      // A record that comes back after it was deleted is new to the cloud.
      remoteId: this.current(entity.uuid)?.remoteId ?? '',
      isSync: this.isExample,
      isDelete: false,
      updatedAtMs,
      syncError: '',
    });
    this.note(entity.uuid, stamped, !this.isExample);
  }
}

/** The record with the numbers that its periods have now: its form may have been opened before they got them. */
function inPeriodsOf<Item extends Course | CourseException>(term: Timetable, item: Item): Item {
  const periods = new TermPeriods(term);
  return findPeriodsAgain(item, periods, periods.areNumberedWithIds);
}
