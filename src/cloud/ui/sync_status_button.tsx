/*
 * Puts the state of the sync into a header button on phones, and draws nothing elsewhere or where
 * useSyncButton() gives null. Status, tooltip and action come from that hook; the pressed element
 * becomes the panel's anchor.
 */
import { usePhoneLayout } from '../../ui_common/look/use_phone_layout.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import styles from './sync_status_button.module.css';
import { SyncStatusIcon } from './sync_status_icon.tsx';
import { useSyncButton } from './use_sync_button.tsx';

interface SyncStatusButtonProps {
  readonly density?: 'compact' | 'dense';
}

/** The button for the headers of phones. Wide windows have one on their rail. */
export function SyncStatusButton({ density = 'compact' }: SyncStatusButtonProps) {
  // Both hooks run before the early return, as React needs them in the same order on each draw.
  const isPhone = usePhoneLayout();
  const button = useSyncButton();
  if (!isPhone || !button) return null;
  return (
    <CvAppBarActionButton
      icon={<SyncStatusIcon size={20} status={button.status} />}
      tooltip={button.text}
      density={density}
      className={styles.button ?? ''}
      onClick={event => button.open(event.currentTarget)}
    />
  );
}
