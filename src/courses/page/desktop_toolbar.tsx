/*
 * Gives a wide window its controls in one header: term, week, view, today, adding, recognition and
 * display. Most presses go straight to the page, and the header draws itself from what the page
 * then says. Where room may run short, several forms of the same thing are rendered side by side,
 * each with a class of its own, and the choice is left to the stylesheet. The menu at the end is
 * told to hold only files, since the other actions have buttons here.
 */
import AddRounded from '@mui/icons-material/AddRounded';
import CalendarViewWeekRounded from '@mui/icons-material/CalendarViewWeekRounded';
import ChevronLeftRounded from '@mui/icons-material/ChevronLeftRounded';
import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import DocumentScannerOutlined from '@mui/icons-material/DocumentScannerOutlined';
import TuneRounded from '@mui/icons-material/TuneRounded';
import Button from '@mui/material/Button';
import { useAssistantAbilities } from '../../ui_common/assistant/use_assistant_abilities.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { Hint } from '../../ui_common/hints/hint.tsx';
import { createKeys } from '../../ui_common/keyboard/create_keys.ts';
import { optionSections } from '../../ui_common/menus/option_sections.ts';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import type { Timetable } from '../data/timetable.ts';
import type { CourseViewMode } from '../lessons/course_view_mode.ts';
import { CourseViewSwitch, courseViewOptions } from '../lessons/course_view_switch.tsx';
import styles from './desktop_toolbar.module.css';
import { recognizeTimetable } from './recognition_button.tsx';
import { showDisplaySettings } from './show_display_settings.tsx';
import { TermField } from './term_field.tsx';
import { TimetableMenu } from './timetable_menu.tsx';
import type { CourseTimetablePage } from './timetable_page.ts';
import { weekTitles } from './week_texts.ts';

interface DesktopToolbarProps {
  readonly page: CourseTimetablePage;
  readonly term: Timetable;
}

export function DesktopToolbar({ page, term }: DesktopToolbarProps) {
  // Undefined as long as no abilities are known, which leaves the recognition button out just as a
  // plain false does.
  const canSee = useAssistantAbilities()?.pictures;
  // addCourseOn is called without arguments and so chooses the day itself. It must stay inside an
  // arrow function: given directly to onClick, it would receive the click event as its day. The
  // buttons with a label in a span also carry an aria-label, so their name does not depend on
  // whether the span is displayed.
  return (
    <header className={styles.bar}>
      <div className={styles.week}>
        <div className={styles.term}>
          <TermField page={page} term={term} maxLines={1} />
        </div>
        <CvAppBarActionButton
          icon={<ChevronLeftRounded />}
          tooltip="上一周（←）"
          onClick={() => page.stepWeek(-1)}
        />
        <WeekTitle page={page} />
        <CvAppBarActionButton
          icon={<ChevronRightRounded />}
          tooltip="下一周（→）"
          onClick={() => page.stepWeek(1)}
        />
        <ViewChoice page={page} />
      </div>
      <Button variant="outlined" onClick={() => page.goToToday()}>
        {page.todayActionLabel}
      </Button>
      <Hint title={`添加课程（${createKeys}）`} describeChild>
        <Button
          variant="contained"
          aria-label="添加课程"
          aria-keyshortcuts={createKeys}
          onClick={() => page.addCourseOn()}
        >
          <AddRounded />
          <span className={styles.addLabel}>添加课程</span>
        </Button>
      </Hint>
      {canSee && (
        <Hint title="拍摄纸质课表，或选择课表截图" describeChild>
          <Button aria-label="识别课表" onClick={() => recognizeTimetable(page)}>
            <DocumentScannerOutlined />
            <span className={styles.displayLabel}>识别课表</span>
          </Button>
        </Hint>
      )}
      <Hint title="周末、教师、地点和备注" describeChild>
        <Button aria-label="显示设置" onClick={() => showDisplaySettings(page.props.services)}>
          <TuneRounded />
          <span className={styles.displayLabel}>显示设置</span>
        </Button>
      </Hint>
      <TimetableMenu page={page} hasOnlyFiles />
    </header>
  );
}

/** The title of the week, as long as there is room for it. */
function WeekTitle({ page }: { readonly page: CourseTimetablePage }) {
  // The first day and six more make the week. The number counts what lessonsBetween gives; lessons
  // that rest on a day off come from another list and are not in it.
  const { displayedWeekStart: week, lessonsBetween } = page;
  // Three lengths of one title. All of them are in the page at once, and the classes let the
  // stylesheet pick.
  const [short, medium, long] = weekTitles(page.weekNumber, week);
  return (
    <div className={styles.title}>
      <h1 aria-live="polite">
        <span className={styles.short}>{short}</span>
        <span className={styles.medium}>{medium}</span>
        <span className={styles.long}>{long}</span>
      </h1>
      <span className={styles.count}>本周 {lessonsBetween(week, week.addDays(6)).length} 节课</span>
    </div>
  );
}

/** Chooses between week and day: two segments, or a menu where they have no room. */
function ViewChoice({ page }: { readonly page: CourseTimetablePage }) {
  const presenter = useService(presenterKey);
  const { viewMode } = page;

  // Takes the button itself and not the event, because the menu is anchored to it and React clears
  // currentTarget once the handler has returned.
  async function openMenu(button: HTMLElement): Promise<void> {
    const mode = await presenter.showAnchoredMenu(optionSections(courseViewOptions, viewMode), button);
    // Null means the menu was closed without a choice, and the view stays. The cast relies on the
    // menu being built from courseViewOptions, so new options there must be valid view modes.
    if (mode !== null) page.setViewMode(mode as CourseViewMode);
  }

  // Both forms are rendered and both end in page.setViewMode, so it makes no difference to the
  // page which one was used.
  return (
    <>
      <div className={styles.segments}>
        <CourseViewSwitch height={44} mode={viewMode} onChange={mode => page.setViewMode(mode)} />
      </div>
      <CvAppBarActionButton
        className={styles.viewMenu}
        icon={<CalendarViewWeekRounded />}
        tooltip="切换课表视图"
        aria-haspopup="menu"
        onClick={event => openMenu(event.currentTarget)}
      />
    </>
  );
}
