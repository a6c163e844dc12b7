/*
 * Shows the timetable of the current term, or an invitation to make one where there is none. One
 * view state, made from the services, is handed to both panes, so the lessons and the side panel
 * read the same term. The inner component then picks a timetable for the room there is, measured
 * from the page box if there is one and otherwise from the window. Until the page is loaded and
 * has a term, neither a timetable nor the invitation appears.
 */
import { useContext, useSyncExternalStore } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import { useAssistantAbilities } from '../../ui_common/assistant/use_assistant_abilities.tsx';
import { TwoPaneLayout, useBothPanes } from '../../ui_common/layout/two_pane_layout.tsx';
import { PageBoxContext, useHingeSplit } from '../../ui_common/look/use_screen.tsx';
import { TabHeader } from '../../ui_common/pages/tab_header.tsx';
import { ServicesContext, useService } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { isCompactTimetableLayout } from '../lessons/compact_timetable_layout.ts';
import { CourseEmptyState } from '../lessons/course_empty_state.tsx';
import { DesktopTimetable } from './desktop_timetable.tsx';
import { PhoneTimetable } from './phone_timetable.tsx';
import styles from './timetable_page.module.css';
import { CourseTimetablePage } from './timetable_page.ts';
import { TimetableSidePanel } from './timetable_side_panel.tsx';
import { useFreeScreenAfterwards } from './turn_screen.tsx';

/** The page 课程表: the lessons of a term, week by week or day by day. */
export function TimetablePage() {
  const page = useViewState(CourseTimetablePage, { services: useContext(ServicesContext) });
  const { currentTerm: term } = page;
  useBothPanes('always');
  useFreeScreenAfterwards();
  return (
    <TwoPaneLayout second={term && <TimetableSidePanel page={page} term={term} />}>
      <TermInView page={page} />
    </TwoPaneLayout>
  );
}

function TermInView({ page }: { readonly page: CourseTimetablePage }) {
  const { currentTerm: term, isLoaded, viewMode } = page;
  useBothPanes(term && viewMode === 'week' ? 'sideBySide' : 'never');
  const canSee = useAssistantAbilities()?.pictures;
  const { userFiles } = useService(deviceKey);
  // Gives back a handler and not a promise, so that the camera and the file picker share one path.
  // The promise itself goes to the page, which can thus start before a picture is chosen; an empty
  // choice resolves to undefined.
  const pick = (fromCamera: boolean) => () =>
    page.recognizePicture(userFiles.pick({ accept: ['image/*'], fromCamera }).then(([picture]) => picture));
  const box = useContext(PageBoxContext);
  // The snapshot is a boolean, so a resize draws the page again only when the answer flips.
  const isCompact = useSyncExternalStore(listenToSize, () => isCompactTimetableLayout(box ?? windowSize()));
  const isOnBothSides = useHingeSplit() !== null;
  const isEmpty = !term && isLoaded;
  // A page split by a hinge gets the desktop timetable even where its size counts as compact.
  const Timetable = isCompact && !isOnBothSides ? PhoneTimetable : DesktopTimetable;
  return (
    <div className={isEmpty ? `${styles.page} ${styles.withoutTerm}` : styles.page}>
      {term && <Timetable page={page} term={term} />}
      {isEmpty && (
        <>
          <TabHeader title="课程表" />
          <CourseEmptyState
            actions={{
              createTerm: () => page.openTermSettings(),
              importFile: () => page.importFile(),
              choosePicture: canSee ? pick(false) : undefined,
              takePhoto: canSee && userFiles.canTakePhotos ? pick(true) : undefined,
            }}
          />
        </>
      )}
    </div>
  );
}

function windowSize() {
  return { width: window.innerWidth, height: window.innerHeight };
}

/**
 * Stands outside the component to stay the same function: with a new one at each drawing, React
 * would subscribe again.
 */
function listenToSize(changed: () => void): () => void {
  window.addEventListener('resize', changed);
  return () => window.removeEventListener('resize', changed);
}
