/*
 * Builds the timetable for a phone, upright or on its side. The way the phone is held chooses the
 * toolbar, the number of columns and whether the row of days appears; viewMode chooses between the
 * week grid and the day pager. Both views read the same page, so a day opened from the grid's
 * header is the page's to show. Zoom and weekends come from the settings.
 */
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { useLandscape } from '../../ui_common/look/use_phone_layout.tsx';
import { KeptPanel } from '../../ui_common/split/kept_panel.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import type { Timetable } from '../data/timetable.ts';
import { CoursePhoneWeekGrid } from '../grid/course_phone_week_grid.tsx';
import { CourseDayChips } from '../lessons/course_day_chips.tsx';
import { CourseDayPager } from './course_day_pager.tsx';
import { CourseLandscapeToolbar } from './course_landscape_toolbar.tsx';
import { CoursePortraitToolbar } from './course_portrait_toolbar.tsx';
import styles from './timetable_page.module.css';
import type { CourseTimetablePage } from './timetable_page.ts';

interface PhoneTimetableProps {
  readonly page: CourseTimetablePage;
  readonly term: Timetable;
}

export function PhoneTimetable({ page, term }: PhoneTimetableProps) {
  const settings = useService(appSettingsKey);
  const isLandscape = useLandscape();
  const { viewMode, displayedWeekStart: week, lessonsBetween, lessonsOnDaysOff, display, actions } = page;
  const showWeekends = settings.courseViewShowWeekends;
  // Turning the phone mounts another toolbar, so nothing that must outlast a turn may be kept in
  // one.
  const Toolbar = isLandscape ? CourseLandscapeToolbar : CoursePortraitToolbar;
  // The chips belong to the day view of an upright phone and cover the seven days from the
  // displayed week's start. Upright, the grid shows 3 columns whatever the weekend setting is; on
  // its side it shows 7, or 5 without weekends, so a whole week fits.
  return (
    <>
      <Toolbar page={page} term={term} />
      {!isLandscape && viewMode === 'day' && (
        <CourseDayChips
          firstDay={week}
          selected={page.selectedDate}
          today={page.today}
          lessons={lessonsBetween(week, week.addDays(6))}
          onSelect={page.selectDate}
        />
      )}
      <KeptPanel visible={viewMode === 'week'}>
        <div className={styles.view}>
          <CoursePhoneWeekGrid
            {...{ term, showWeekends, lessonsBetween, lessonsOnDaysOff, display, actions, week }}
            columnsOnScreen={isLandscape ? (showWeekends ? 7 : 5) : 3}
            onVisibleWeekChanged={page.weekScrolled}
            onDayHeaderTap={page.openDay}
            zoom={settings.courseMobileGridZoom}
            onZoomCommitted={courseMobileGridZoom => settings.change({ courseMobileGridZoom })}
          />
        </div>
      </KeptPanel>
      <KeptPanel visible={viewMode === 'day'}>
        <CourseDayPager page={page} term={term} />
      </KeptPanel>
    </>
  );
}
