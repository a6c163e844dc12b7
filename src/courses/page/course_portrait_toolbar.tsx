/*
 * Lays out the bar of an upright phone in three parts: the term, the week between its two arrows,
 * and the menu with its neighbours. What does not fit as a button moves into the menu. The week in
 * the middle doubles as the way back to today, which saves a button of its own. The bar holds no
 * state of the timetable; it reads the page and calls it.
 */
import ChevronLeftRounded from '@mui/icons-material/ChevronLeftRounded';
import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import ButtonBase from '@mui/material/ButtonBase';
import useMediaQuery from '@mui/material/useMediaQuery';
import { Hint } from '../../ui_common/hints/hint.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import type { Timetable } from '../data/timetable.ts';
import styles from './course_portrait_toolbar.module.css';
import { RecognitionButton } from './recognition_button.tsx';
import { TermField } from './term_field.tsx';
import { TimetableMenu } from './timetable_menu.tsx';
import type { CourseTimetablePage } from './timetable_page.ts';
import { TurnButton } from './turn_button.tsx';
import { weekLabel, weekRangeText } from './week_texts.ts';

interface CoursePortraitToolbarProps {
  readonly page: CourseTimetablePage;
  readonly term: Timetable;
}

/** The toolbar on a phone: the term, the week in the middle, and the menu. */
export function CoursePortraitToolbar({ page, term }: CoursePortraitToolbarProps) {
  // With the usual 16 pixels to a rem, the limit is 368 pixels: a screen of 360 has recognition in
  // the menu, one of 390 has it as a button. noSsr gives the right answer in the first render, so
  // the button does not jump in afterwards.
  const hasRoom = useMediaQuery('(width >= 23rem)', { noSsr: true });
  // hasRoom and its opposite go to the button and the menu, so recognition is offered in one of
  // the two places and not in both. hasViews puts the choice of week or day into the menu, because
  // this bar has no switch for it.
  return (
    <header className={styles.bar}>
      <div className={styles.term}>
        <TermField page={page} term={term} maxLines={2} />
      </div>
      <div className={styles.weeks}>
        <CvAppBarActionButton
          icon={<ChevronLeftRounded />}
          iconSize={18}
          tooltip="上一周"
          density="compact"
          onClick={() => page.stepWeek(-1)}
        />
        <WeekInfo page={page} />
        <CvAppBarActionButton
          icon={<ChevronRightRounded />}
          iconSize={18}
          tooltip="下一周"
          density="compact"
          onClick={() => page.stepWeek(1)}
        />
      </div>
      <div className={styles.menu}>
        <TurnButton page={page} turn="landscape" />
        {hasRoom && <RecognitionButton page={page} />}
        <TimetableMenu page={page} hasViews hasRecognition={!hasRoom} />
      </div>
    </header>
  );
}

/** The week that is shown. A press leads back to today, unless that is in sight. */
function WeekInfo({ page }: { readonly page: CourseTimetablePage }) {
  const { displayedWeekStart: week, todayActionLabel } = page;
  // Made once for both cases below, so the week reads the same whether or not it can be pressed.
  const texts = (
    <>
      <span className={styles.week}>{weekLabel(page.weekNumber, week)}</span>
      <span className={styles.range}>{weekRangeText(week)}</span>
    </>
  );
  // Without a way to go, the texts stand in a plain span, so there is no button that would do
  // nothing.
  return (
    <h1 className={styles.info} aria-live="polite">
      {page.isAwayFromToday ? (
        <Hint title={todayActionLabel} describeChild>
          <ButtonBase className={styles.away} onClick={() => page.goToToday()}>
            {texts}
          </ButtonBase>
        </Hint>
      ) : (
        <Hint title="当前周" describeChild>
          <span>{texts}</span>
        </Hint>
      )}
    </h1>
  );
}
