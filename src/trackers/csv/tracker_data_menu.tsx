/*
 * Offers the actions for all trackers behind a button in the app bar. Each menu entry carries its
 * action as `value`; the menu gives back the chosen one, and `open` runs it with the services.
 */
import FileUploadOutlined from '@mui/icons-material/FileUploadOutlined';
import MoreVertRounded from '@mui/icons-material/MoreVertRounded';
import { useContext } from 'react';
import type { Services } from '../../app_state/services.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';

export const importCsvEntry = {
  label: '导入追踪 CSV',
  icon: FileUploadOutlined,
  async value(services: Services) {
    // Loaded only when the entry is chosen, so showing the menu does not need the import code.
    const { importTrackerCsv } = await import('./import_tracker_csv.tsx');
    await importTrackerCsv(services);
  },
};

/** The menu with what can be done with all trackers together. */
export function TrackerDataMenu() {
  const services = useContext(ServicesContext);

  async function open(anchor: Anchor) {
    const sections = [{ entries: [importCsvEntry] }];
    const run = await services.get(presenterKey).showAnchoredMenu(sections, anchor);
    // Nothing runs if the menu gives back no action. The function is called apart from its entry,
    // so a `value` must not use `this`.
    await run?.(services);
  }

  return (
    <CvAppBarActionButton
      icon={<MoreVertRounded />}
      tooltip="追踪数据操作"
      density="compact"
      aria-haspopup="menu"
      onClick={event => open(event.currentTarget)}
    />
  );
}
