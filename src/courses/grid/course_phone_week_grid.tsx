import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { useService } from '../../ui_common/state/services_context.tsx';
import { CourseLessonTile } from './course_lesson_tile.tsx';
import { CourseWeekGrid } from './course_week_grid.tsx';
import type { CoursePhoneWeekGridProps } from './grid_props.ts';

const upright = { axisWidth: 58, headHeight: 52, rowHeight: 74 };
/** The sizes with a whole week in sight, as when the phone lies on its side. */
const wholeWeek = { ...upright, rowHeight: 58 };

/** The term on a phone: some days of it, to be scrolled on. */
export function CoursePhoneWeekGrid({ columnsOnScreen, ...props }: CoursePhoneWeekGridProps) {
  const { autoScrollSnap } = useService(appSettingsKey);
  return (
    <CourseWeekGrid
      {...props}
      columnCount={columnsOnScreen}
      sizes={columnsOnScreen === 7 ? wholeWeek : upright}
      snapDays={autoScrollSnap ? 1 : undefined}
      Tile={CourseLessonTile}
    />
  );
}
