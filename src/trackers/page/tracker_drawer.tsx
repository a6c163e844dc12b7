/*
 * Opens the group navigation of the trackers in a sheet, with quick creation of trackers inside
 * it. The sheet hands its close function down, and the actions here use it so that the sheet does
 * not stay open over their result.
 */
import { GroupNavigationPanel } from '../../groups/navigation/group_navigation_panel.tsx';
import { QuickCreate } from '../../groups/page/quick_create.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { showPanelSheet } from '../../ui_common/side_panel/show_panel_sheet.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { createTracker } from '../list/create_tracker.tsx';
import { NewTrackerButton } from './new_tracker_button.tsx';
import { quickStartTemplates } from './quick_start_templates.tsx';
import { trackerNavigation } from './tracker_navigation.tsx';
import type { TrackerPageState } from './tracker_page.ts';

interface TrackerDrawerProps {
  readonly page: TrackerPageState;
  readonly onClose: () => void;
}

/**
 * At most three check-in and two numeric templates, one check-in fewer than FirstTracker offers.
 */
const templates = quickStartTemplates(3, 2);

/** Shows on phones what a wide window has beside its list. */
export function showTrackerDrawer(page: TrackerPageState): void {
  const presenter = page.props.services.get(presenterKey);
  showPanelSheet(presenter, '追踪记录', close => <TrackerDrawer page={page} onClose={close} />);
}

function TrackerDrawer({ page, onClose }: TrackerDrawerProps) {
  // The drawer is not drawn anew with the page, so it follows the page's changes.
  useNotifier(page.changes);
  const { filter } = page;
  return (
    <GroupNavigationPanel navigation={trackerNavigation(page, onClose)} isDrawer>
      <QuickCreate
        button={<NewTrackerButton onPress={onClose} />}
        templates={templates}
        onChoose={({ template }) => {
          // Closes before creating, the same order as in NewTrackerButton, which calls onPress
          // first. Creation is not awaited, so the sheet does not wait for it.
          onClose();
          void createTracker(page.props.services, template);
        }}
        onClearFilters={
          filter.hasRefinements
            ? () => {
                // Offered only while there are refinements to clear; otherwise the handler is
                // null.
                filter.clearRefinements();
                onClose();
              }
            : null
        }
      />
    </GroupNavigationPanel>
  );
}
