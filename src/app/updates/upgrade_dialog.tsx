import Button from '@mui/material/Button';
import type { Services } from '../../app_state/services.ts';
import { useKeepOpen } from '../../ui_common/dialogs/keep_open.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { openOutside } from '../../ui_common/links/open_outside.ts';
import styles from './upgrade_dialog.module.css';
import type { UpgradeInfo } from './upgrade_info.ts';

/** Tells of a new version and leads to its page. An urgent one cannot be put off. */
export async function showUpgradeDialog(
  services: Services,
  { version, type, logs, address }: UpgradeInfo,
): Promise<void> {
  const isForced = type === 2;
  const isWanted = await services
    .get(presenterKey)
    .showSharedDialog<boolean>(
      `发现新版本 v${version}`,
      () => <ReleaseNotes text={logs || '有新版本可用。'} isForced={isForced} />,
      {
        width: 360,
        titleGap: 12,
        actions: close => (
          <>
            {!isForced && <Button onClick={() => close(false)}>稍后</Button>}
            <Button variant="contained" onClick={() => close(true)}>
              前往下载
            </Button>
          </>
        ),
      },
    );
  if (!isWanted) return;
  if (address === null) services.get(toastCenterKey).showOverlayToast('无有效下载地址');
  else await openOutside(services, address);
}

interface ReleaseNotesProps {
  readonly text: string;
  readonly isForced: boolean;
}

function ReleaseNotes({ text, isForced }: ReleaseNotesProps) {
  useKeepOpen(isForced);
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: with the focus on it, the arrow keys scroll it.
    <p className={styles.notes} tabIndex={0}>
      {text}
    </p>
  );
}
