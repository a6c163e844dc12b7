import useMediaQuery from '@mui/material/useMediaQuery';
import { memo, useMemo } from 'react';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { KeptPanel } from '../../ui_common/split/kept_panel.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { courseManagerKey } from '../data/course_manager.ts';
import type { Timetable } from '../data/timetable.ts';
import { CourseDesktopWeekPager } from '../grid/course_desktop_week_pager.tsx';
import { CourseUpcomingPanel } from '../lessons/course_upcoming_panel.tsx';
import { CourseDayPager } from './course_day_pager.tsx';
import { DesktopToolbar } from './desktop_toolbar.tsx';
import styles from './timetable_page.module.css';
import type { CourseTimetablePage } from './timetable_page.ts';
import { useTimetableKeys } from './use_timetable_keys.tsx';

interface DesktopTimetableProps {
  readonly page: CourseTimetablePage;
  readonly term: Timetable;
}

/** Another week changes nothing in it. */
const SidePanel = memo(CourseUpcomingPanel);

export function DesktopTimetable({ page, term }: DesktopTimetableProps) {
  useTimetableKeys(page);
  const settings = useService(appSettingsKey);
  const manager = useService(courseManagerKey);
  const { viewMode, displayedWeekStart: week, lessonsBetween, display, actions } = page;
  // biome-ignore lint/correctness/useExhaustiveDependencies: another function says that the courses may be others.
  const courses = useMemo(() => manager.coursesOfTimetable(term.uuid), [manager, term, lessonsBetween]);
  // Beside the rail, 1080 pixels for the page.
  const hasSidePanel = useMediaQuery('(width >= 1144px)', { noSsr: true });
  return (
    <>
      <DesktopToolbar page={page} term={term} />
      <KeptPanel visible={viewMode === 'week'}>
        <div className={styles.view}>
          <CourseDesktopWeekPager
            {...{ term, lessonsBetween, display, actions, week }}
            showWeekends={settings.courseViewShowWeekends}
            onVisibleWeekChanged={page.weekScrolled}
            zoom={settings.courseDesktopGridZoom}
            onZoomCommitted={courseDesktopGridZoom => settings.change({ courseDesktopGridZoom })}
          />
          {hasSidePanel && (
            <div className={styles.side}>
              <SidePanel {...{ term, lessonsBetween, courses, display, actions }} />
            </div>
          )}
        </div>
      </KeptPanel>
      <KeptPanel visible={viewMode === 'day'}>
        <CourseDayPager page={page} term={term} />
      </KeptPanel>
    </>
  );
}
