/*
 * Wraps the detail view of the open tracker and decides how one leaves it. With a single pane that
 * is an arrow back to the list; with two panes the same place holds the full-screen toggle.
 */
import ArrowBackRounded from '@mui/icons-material/ArrowBackRounded';
import { useEndOnBack } from '../../ui_common/dialogs/use_end_on_back.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { TrackerDetail } from '../detail/tracker_detail.tsx';
import type { OpenedTracker } from '../list/tracker_page_key.ts';
import { FullScreenToggle } from './full_screen_toggle.tsx';
import type { TrackerPageState } from './tracker_page.ts';

interface OpenTrackerPaneProps {
  readonly page: TrackerPageState;
  readonly opened: OpenedTracker;
}

/** The open tracker beside the list or, on phones, in place of it. */
export function OpenTrackerPane({ page, opened: { name, recordId } }: OpenTrackerPaneProps) {
  const { isSinglePane } = page.props;
  const close = () => page.backToOverview();
  // Called on each drawing, as hooks must be, with the condition as an argument. It shares close
  // with the arrow and onClose, so these ways out end alike.
  useEndOnBack(isSinglePane, close);
  return (
    <TrackerDetail
      name={name}
      recordId={recordId}
      onClose={close}
      leading={
        isSinglePane ? (
          <CvAppBarActionButton icon={<ArrowBackRounded />} tooltip="返回列表" onClick={close} />
        ) : (
          <FullScreenToggle page={page} />
        )
      }
    />
  );
}
