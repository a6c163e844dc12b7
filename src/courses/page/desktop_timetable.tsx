/*
 * Builds the timetable for a wide window: a toolbar above, and below it the week view or the day
 * view. Both views are handed to panels, and viewMode decides which one is visible. The page owns
 * the week, the selected day and the lessons, while the zoom and the weekends come from the
 * settings. Width and fold decide which toolbar is used and whether the side panel appears.
 */
import useMediaQuery from '@mui/material/useMediaQuery';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { useHingeSplit } from '../../ui_common/look/use_screen.tsx';
import { KeptPanel } from '../../ui_common/split/kept_panel.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import type { Timetable } from '../data/timetable.ts';
import { CourseDesktopWeekPager } from '../grid/course_desktop_week_pager.tsx';
import { CourseDayPager } from './course_day_pager.tsx';
import { CourseLandscapeToolbar } from './course_landscape_toolbar.tsx';
import { DesktopToolbar } from './desktop_toolbar.tsx';
import styles from './timetable_page.module.css';
import type { CourseTimetablePage } from './timetable_page.ts';
import { TimetableSidePanel } from './timetable_side_panel.tsx';
import { useTimetableKeys } from './use_timetable_keys.tsx';

interface DesktopTimetableProps {
  readonly page: CourseTimetablePage;
  readonly term: Timetable;
}

export function DesktopTimetable({ page, term }: DesktopTimetableProps) {
  // Called here, so the keys of the timetable belong to this layout; the phone layout does not
  // call it.
  useTimetableKeys(page);
  const settings = useService(appSettingsKey);
  const { viewMode, displayedWeekStart: week, lessonsBetween, lessonsOnDaysOff, display, actions } = page;
  // Such a window has 1080 pixels for the page beside the rail.
  const hasRoom = useMediaQuery('(width >= 1144px)', { noSsr: true });
  // Around a fold, the days lie on both sides of it.
  const isFolded = useHingeSplit() !== null;
  // The two are different components to React, so folding or unfolding a window mounts the toolbar
  // anew and drops what it held itself.
  const Toolbar = isFolded ? CourseLandscapeToolbar : DesktopToolbar;
  // The side panel needs both the width and a window without a fold, and it is part of the week
  // view alone. The zoom is stored when the grid commits it, under a name of its own, so it leaves
  // the zoom of the phone layout as it is.
  return (
    <>
      <Toolbar page={page} term={term} />
      <KeptPanel visible={viewMode === 'week'}>
        <div className={styles.view}>
          <CourseDesktopWeekPager
            {...{ term, lessonsBetween, lessonsOnDaysOff, display, actions, week }}
            showWeekends={settings.courseViewShowWeekends}
            onVisibleWeekChanged={page.weekScrolled}
            zoom={settings.courseDesktopGridZoom}
            onZoomCommitted={courseDesktopGridZoom => settings.change({ courseDesktopGridZoom })}
          />
          {hasRoom && !isFolded && (
            <div className={styles.side}>
              <TimetableSidePanel page={page} term={term} />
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
