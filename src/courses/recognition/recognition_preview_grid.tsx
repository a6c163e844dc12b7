import { useMemo } from 'react';
import type { Timetable } from '../data/timetable.ts';
import { CourseLessonTile } from '../grid/course_lesson_tile.tsx';
import { CourseWeekGrid } from '../grid/course_week_grid.tsx';
import styles from './course_import_page.module.css';
import { previewWeek } from './preview_week.ts';
import type { RecognizedCourse } from './recognition_result.ts';

interface RecognitionPreviewGridProps {
  readonly term: Timetable;
  readonly courses: readonly RecognizedCourse[];
  /** How many days are in sight. */
  readonly columnCount: number;
  readonly onEdit: (uuid: string) => void;
}

const sizes = { axisWidth: 68, headHeight: 40, rowHeight: 76 };
const display = { showTeacher: true, showLocation: true, showNotes: true };

/** The chosen courses as a week. It is as high as all its periods: the page scrolls. */
export function RecognitionPreviewGrid({ term, courses, columnCount, onEdit }: RecognitionPreviewGridProps) {
  const week = useMemo(() => previewWeek(term, courses), [term, courses]);
  // The height grows with the texts of the user, as the rows do.
  const height = `${(sizes.headHeight + term.periods.length * sizes.rowHeight) / 16}rem`;
  return (
    <div className={styles.grid} style={{ height }}>
      <CourseWeekGrid
        isAnyWeek
        showWeekends
        {...{ term: week.term, display, columnCount, sizes }}
        lessonsBetween={() => week.lessons}
        actions={{ open: ({ course }) => onEdit(course.uuid) }}
        week={week.term.termStart}
        onVisibleWeekChanged={() => {}}
        zoom={1}
        onZoomCommitted={() => {}}
        Tile={CourseLessonTile}
      />
    </div>
  );
}
