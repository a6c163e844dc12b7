import type { DateTime } from '../../base/time/date_time.ts';
import type { DaySpan } from '../../storage/day_changes.ts';
import type { ItemChange } from '../../storage/item_edit.ts';
import { type CourseEntity, termUuidOf } from './course_entity.ts';
import { CourseException } from './course_exception.ts';
import { Timetable } from './timetable.ts';

/** The days on which lessons of the changed terms are now, or were before. */
export function changedLessonDays(
  changes: readonly ItemChange<CourseEntity>[],
  entities: readonly CourseEntity[],
): readonly DaySpan[] {
  const changed = changes.flatMap(({ before, after }) => [before, after].filter(entity => entity !== null));
  const terms = new Set(changed.map(termUuidOf));
  return [...changed, ...entities.filter(entity => terms.has(termUuidOf(entity)))].flatMap(daysOf);
}

function daysOf(entity: CourseEntity): readonly DaySpan[] {
  if (entity instanceof Timetable) return [spanOf(entity.termStart, entity.termEnd)];
  // An adjusted lesson may have been moved out of its term.
  const targetDate = entity instanceof CourseException ? entity.targetDate : null;
  return targetDate ? [spanOf(targetDate, targetDate)] : [];
}

/** A range of days, with a day more at both ends for a device in another zone. */
function spanOf(first: DateTime, last: DateTime): DaySpan {
  return { first: first.epochDay - 1, last: last.epochDay + 1 };
}
