import type { ProposedChange } from '../records/record_cards.ts';
import type { CourseOperationResult } from './course_tool_executor.ts';

/** A change of the timetable that was worked out, and is made once the user says so. */
export interface CoursePlan extends Required<CourseOperationResult> {
  readonly operation: string;
  /** The timetable that the user was shown it for, by `timetableText`. */
  readonly timetable: string;
}

export interface CourseCard extends ProposedChange {
  readonly kind: 'coursePlan';
  readonly plan: CoursePlan;
}
