import HelpOutlineRounded from '@mui/icons-material/HelpOutlineRounded';
import LinkRounded from '@mui/icons-material/LinkRounded';
import { useContext } from 'react';
import type { TrackingLink } from '../../events/model/tracking_link.ts';
import { recordManagerKey } from '../../trackers/data/record_manager.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { DetailRow } from '../../ui_common/rows/detail_row.tsx';
import { SettingsRow } from '../../ui_common/rows/settings_row.tsx';
import { ServicesContext, useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { linkDisplayText } from './link_display_text.ts';
import styles from './tracker_link_row.module.css';

interface TrackerLinkRowProps {
  readonly link: TrackingLink | null;
  readonly onClick: () => void;
}

/** The link as a row in the form of a repeating todo. */
export function TrackerLinkRow({ link, onClick }: TrackerLinkRowProps) {
  // Read while rendering, because a hook can't be called later inside the click handler.
  const services = useContext(ServicesContext);
  // Runs for a null link too, since hooks must be called in the same order on each render; the
  // text is then empty and the row shows its own label.
  const text = useLinkText(link);

  async function showHelp() {
    // Imported on the first press, so the help and its icons needn't load together with the form.
    const { showTrackerLinkHelp } = await import('./tracker_link_help.tsx');
    await showTrackerLinkHelp(services.get(presenterKey));
  }

  return (
    <div className={styles.row}>
      <SettingsRow
        fieldIcon={<LinkRounded />}
        title="追踪记录"
        trailing={<span className={link ? styles.linked : styles.unlinked}>{link ? text : '关联'}</span>}
        onClick={onClick}
      />
      <CvAppBarActionButton
        icon={<HelpOutlineRounded />}
        tooltip="联动追踪记录怎么用"
        density="dense"
        iconSize={16}
        className={styles.help}
        onClick={showHelp}
      />
    </div>
  );
}

/** The link as a line in the panel of a todo. */
export function TrackerLinkLine({ link }: { readonly link: TrackingLink }) {
  const text = useLinkText(link);
  return <DetailRow icon={<LinkRounded />}>追踪记录 · {text}</DetailRow>;
}

function useLinkText(link: TrackingLink | null): string {
  const trackers = useService(recordManagerKey);
  return useNotifier(trackers.revision, () => (link ? linkDisplayText(trackers, link) : ''));
}
