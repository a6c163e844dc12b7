import { memo, useMemo } from 'react';
import { useService } from '../../ui_common/state/services_context.tsx';
import { courseManagerKey } from '../data/course_manager.ts';
import type { Timetable } from '../data/timetable.ts';
import { CourseUpcomingPanel } from '../lessons/course_upcoming_panel.tsx';
import type { CourseTimetablePage } from './timetable_page.ts';

interface TimetableSidePanelProps {
  readonly page: CourseTimetablePage;
  readonly term: Timetable;
}

/** Another week changes nothing in the panel, so it is not drawn again. */
const Panel = memo(CourseUpcomingPanel);

/** What stands beside the lessons where there is room, and on the other side of a fold. */
export function TimetableSidePanel({ page, term }: TimetableSidePanelProps) {
  const manager = useService(courseManagerKey);
  const { lessonsBetween, display, actions } = page;
  // biome-ignore lint/correctness/useExhaustiveDependencies: another function says that the courses may be others.
  const courses = useMemo(() => manager.coursesOfTimetable(term.uuid), [manager, term, lessonsBetween]);
  return <Panel {...{ term, lessonsBetween, courses, display, actions }} />;
}
