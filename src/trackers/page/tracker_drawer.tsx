import FilterListOffRounded from '@mui/icons-material/FilterListOffRounded';
import Button from '@mui/material/Button';
import { GroupNavigationPanel } from '../../groups/navigation/group_navigation_panel.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { SectionTitle } from '../../ui_common/quick_start/section_title.tsx';
import { TemplateStrip } from '../../ui_common/quick_start/templates.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { createTracker } from '../list/create_tracker.tsx';
import { NewTrackerButton } from './new_tracker_button.tsx';
import { quickStartTemplates } from './quick_start_templates.tsx';
import styles from './tracker_drawer.module.css';
import { trackerNavigation } from './tracker_navigation.tsx';
import type { TrackerPageState } from './tracker_page.ts';

interface TrackerDrawerProps {
  readonly page: TrackerPageState;
  readonly onClose: () => void;
}

const templates = quickStartTemplates(3, 2);

/** On phones: what a wide window has beside its list. */
export function showTrackerDrawer(page: TrackerPageState): void {
  void page.props.services
    .get(presenterKey)
    .showAdaptiveFormSheet<true>('追踪分组', close => (
      <TrackerDrawer page={page} onClose={() => close(true)} />
    ));
}

function TrackerDrawer({ page, onClose }: TrackerDrawerProps) {
  // The page is not drawn in here, so it tells of its changes.
  useNotifier(page.changes);
  const { filter } = page;
  return (
    <GroupNavigationPanel navigation={trackerNavigation(page, onClose)} isDrawer>
      <section className={styles.create}>
        <SectionTitle text="快速创建" trailing={<NewTrackerButton onPress={onClose} />} />
        <TemplateStrip
          templates={templates}
          onChoose={({ template }) => {
            onClose();
            void createTracker(page.props.services, template);
          }}
        />
        {filter.hasRefinements && (
          <Button
            startIcon={<FilterListOffRounded />}
            onClick={() => {
              filter.clearRefinements();
              onClose();
            }}
          >
            清除附加筛选
          </Button>
        )}
      </section>
    </GroupNavigationPanel>
  );
}
