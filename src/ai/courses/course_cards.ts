import type { ProposedChange } from '../records/record_cards.ts';
import type { CourseOperationResult } from './course_tool_executor.ts';

/** A change of the timetable that was worked out. It is made once the user confirms it. */
export interface CoursePlan extends Required<CourseOperationResult> {
  readonly operation: string;
  /** The timetable for which the change was worked out, by `timetableText`. */
  readonly timetable: string;
}

export interface CourseCard extends ProposedChange {
  readonly kind: 'coursePlan';
  readonly plan: CoursePlan;
}
