/*
 * Puts the controls of the timetable into two halves of a single row: term and week in the first,
 * view, turning, recognition and menu in the second. It keeps no state: the buttons call the page,
 * and the texts follow from the page's displayed week. A phone on its side uses it, and so does
 * the desktop layout around a fold.
 */
import ChevronLeftRounded from '@mui/icons-material/ChevronLeftRounded';
import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import TodayRounded from '@mui/icons-material/TodayRounded';
import Button from '@mui/material/Button';
import { Hint } from '../../ui_common/hints/hint.tsx';
import { SplitPaneRow } from '../../ui_common/layout/split_pane_row.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import type { Timetable } from '../data/timetable.ts';
import { CourseViewSwitch } from '../lessons/course_view_switch.tsx';
import styles from './course_landscape_toolbar.module.css';
import { RecognitionButton } from './recognition_button.tsx';
import { TermField } from './term_field.tsx';
import { TimetableMenu } from './timetable_menu.tsx';
import type { CourseTimetablePage } from './timetable_page.ts';
import { TurnButton } from './turn_button.tsx';
import { weekLabel, weekRangeText } from './week_texts.ts';

/**
 * The caller hands the same term to this bar and to the views below it, so both speak of one term.
 */
interface CourseLandscapeToolbarProps {
  readonly page: CourseTimetablePage;
  readonly term: Timetable;
}

/** The toolbar where a phone lies on its side: one low line. */
export function CourseLandscapeToolbar({ page, term }: CourseLandscapeToolbarProps) {
  // The number and the range of dates both describe this week, which is the displayed one and need
  // not hold the selected date. Stepping by -1 or 1 moves it by whole weeks, and the live heading
  // lets a screen reader announce the new one.
  const { displayedWeekStart: week } = page;
  // The button for today is left out while the page is not away from today. The menu is not given
  // hasViews, as it is in the upright bar, because the view switch has its place in this row.
  return (
    <SplitPaneRow
      className={styles.bar}
      firstChild={
        <>
          <div className={styles.term}>
            <TermField page={page} term={term} maxLines={1} />
          </div>
          <CvAppBarActionButton
            icon={<ChevronLeftRounded />}
            tooltip="上一周"
            density="compact"
            onClick={() => page.stepWeek(-1)}
          />
          <h1 className={styles.week} aria-live="polite">
            {weekLabel(page.weekNumber, week)}
            <span className={styles.range}>{weekRangeText(week)}</span>
          </h1>
          <CvAppBarActionButton
            icon={<ChevronRightRounded />}
            tooltip="下一周"
            density="compact"
            onClick={() => page.stepWeek(1)}
          />
          {page.isAwayFromToday && (
            <Hint title={page.todayActionLabel}>
              <Button size="small" className={styles.today} onClick={() => page.goToToday()}>
                <TodayRounded fontSize="small" />
                <span>{page.todayActionLabel}</span>
              </Button>
            </Hint>
          )}
        </>
      }
      secondChild={
        <>
          <div className={styles.view}>
            <CourseViewSwitch height={36} mode={page.viewMode} onChange={mode => page.setViewMode(mode)} />
          </div>
          <TurnButton page={page} turn="portrait" />
          <RecognitionButton page={page} />
          <TimetableMenu page={page} label="更多" />
        </>
      }
    />
  );
}
