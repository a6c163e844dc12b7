/*
 * Draws the sync panel: a header with the title, notices, then either the waiting changes or a
 * text in their place, and a footer with the manual sync. SyncPanel creates one SyncPanelState and
 * hands it to its parts, which read it while drawing and don't subscribe to anything themselves.
 * Presses go back to the same object as method calls. Pointer and touch events over the list hold
 * its rows, so that none slips away under a finger.
 */
import CloudDoneOutlined from '@mui/icons-material/CloudDoneOutlined';
import CloudOffOutlined from '@mui/icons-material/CloudOffOutlined';
import CloudSyncOutlined from '@mui/icons-material/CloudSyncOutlined';
import InfoOutlined from '@mui/icons-material/InfoOutlined';
import LockClockOutlined from '@mui/icons-material/LockClockOutlined';
import PauseCircleOutlineRounded from '@mui/icons-material/PauseCircleOutlineRounded';
import RefreshRounded from '@mui/icons-material/RefreshRounded';
import SettingsOutlined from '@mui/icons-material/SettingsOutlined';
import Button from '@mui/material/Button';
import CircularProgress from '@mui/material/CircularProgress';
import type SvgIcon from '@mui/material/SvgIcon';
import { useContext } from 'react';
import { LazyRows } from '../../ui_common/lists/lazy_rows.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import type { SyncStatusGlobal } from '../unsent/overall_status.ts';
import styles from './sync_panel.module.css';
import { SyncPanelState } from './sync_panel.ts';
import { SyncQueueItemCard } from './sync_queue_item_card.tsx';

/**
 * Used by the header and by the empty state. The Record type makes the compiler ask for an icon
 * when a status is added.
 */
const icons: Readonly<Record<SyncStatusGlobal, typeof SvgIcon>> = {
  allSynced: CloudDoneOutlined,
  syncing: CloudSyncOutlined,
  failed: CloudOffOutlined,
  paused: PauseCircleOutlineRounded,
};

/** The height of a row with its gap, in pixels. */
const rowHeight = 89;
/**
 * How many rows share a box. After an import thousands wait: a panel opens slowly where each few of them have a box
 * from the start.
 */
const partSize = 200;

interface PanelPartProps {
  readonly panel: SyncPanelState;
}

/** Shows how it stands with the cloud, and what still waits for it. */
export function SyncPanel({ onLeft }: { readonly onLeft: () => void }) {
  const services = useContext(ServicesContext);
  // The parts below redraw along with this component, so a change to the panel's state has to go
  // through its update() to be seen.
  const panel = useViewState(SyncPanelState, { services, onLeft });
  return (
    <section className={styles.panel} aria-label="云同步">
      <PanelHeader panel={panel} />
      <div className={styles.content}>
        <PanelNotices panel={panel} />
        {panel.rows.length > 0 ? <WaitingChanges panel={panel} /> : <NothingWaits panel={panel} />}
      </div>
      <PanelFooter panel={panel} />
    </section>
  );
}

function PanelHeader({ panel }: PanelPartProps) {
  const { isExpired, status, title } = panel;
  // An expired sign-in goes before the status, in the same order as in the panel's title. It has
  // an icon of its own but borrows the style of a failure.
  const Icon = isExpired ? LockClockOutlined : icons[status];
  return (
    <header className={styles.header}>
      <h2 className={`${styles.title} ${styles[isExpired ? 'failed' : status]}`} aria-live="polite">
        <Icon />
        {title}
      </h2>
      {panel.canRetry && (
        <Button size="small" onClick={() => panel.retryAll()}>
          全部重试
        </Button>
      )}
      <CvAppBarActionButton
        icon={<SettingsOutlined />}
        tooltip="云同步设置"
        onClick={() => panel.openSettings()}
      />
    </header>
  );
}

function PanelNotices({ panel }: PanelPartProps) {
  // These three don't exclude each other: an expired sign-in, a problem and a running upload
  // elsewhere can stand below one another.
  const { isExpired, detail, progress } = panel;
  return (
    <>
      {isExpired && (
        <div className={`${styles.notice} ${styles.problem}`}>
          <InfoOutlined fontSize="small" />
          <p>登录状态已过期，云同步和云端提醒已暂停。本地数据不会丢失，重新登录后将继续同步。</p>
          <Button size="small" color="inherit" onClick={() => panel.signIn()}>
            重新登录
          </Button>
        </div>
      )}
      {detail !== null && <p className={`${styles.notice} ${styles.problem}`}>{detail}</p>}
      {progress !== null && (
        <p className={`${styles.notice} ${styles.progress}`}>
          <CircularProgress size={14} color="inherit" aria-hidden />
          {progress}
        </p>
      )}
    </>
  );
}

/**
 * Splits the rows into parts of 200 and nests one lazy list per part in an outer one. With 450
 * rows there are 3 parts: 0 to 199, 200 to 399 and 400 to 449. The outer list is given 200 × 89 =
 * 17,800 pixels as the height of a part, so `rowHeight` has to match the cards' real height and
 * gap. During a hold finished rows stay in `rows`, so this list isn't swapped for the empty state
 * under the pointer.
 */
function WaitingChanges({ panel }: PanelPartProps) {
  // `touches` lists the fingers still on the screen, so lifting one of two keeps the hold. Touches
  // raise pointer events too; the checks for 'mouse' leave those to the touch handlers, or the two
  // would release each other's hold.
  const endTouch = ({ touches }: React.TouchEvent) => touches.length === 0 && panel.release();
  return (
    <div
      onPointerEnter={({ pointerType }) => pointerType === 'mouse' && panel.hold()}
      onPointerLeave={({ pointerType }) => pointerType === 'mouse' && panel.release()}
      onTouchStart={() => panel.hold()}
      onTouchEnd={endTouch}
      onTouchCancel={endTouch}
    >
      <LazyRows
        rows={Array.from({ length: Math.ceil(panel.rows.length / partSize) }, (_, part) => part)}
        draw={part => (
          <li key={part}>
            <LazyRows
              rows={panel.rows.slice(part * partSize, (part + 1) * partSize)}
              draw={entry => <SyncQueueItemCard key={entry.key} entry={entry} panel={panel} />}
              rowHeight={rowHeight}
              drawnAtOnce={part === 0 ? 8 : 0}
              ahead={600}
              className={styles.rows}
            />
          </li>
        )}
        rowHeight={partSize * rowHeight}
        drawnAtOnce={1}
        blockSize={1}
        label="待同步"
        className={styles.parts}
      />
    </div>
  );
}

function NothingWaits({ panel }: PanelPartProps) {
  const { status, detail, emptyText } = panel;
  // A problem shows the failure icon even where the status is another one, such as 'syncing'.
  // Paused goes first, as it does in emptyText, so icon and text agree.
  const shown = status !== 'paused' && detail !== null ? 'failed' : status;
  const Icon = icons[shown];
  return (
    <div className={styles.empty}>
      <Icon className={styles[shown] ?? ''} />
      <p>{emptyText}</p>
    </div>
  );
}

function PanelFooter({ panel }: PanelPartProps) {
  // Null before the first pull, and then the line is left out. The first 16 characters of the ISO
  // text reach as far as the minutes; the T between day and time becomes a space.
  const { lastPullAt } = panel.overview;
  return (
    <footer className={styles.footer}>
      <Button
        size="small"
        startIcon={<RefreshRounded />}
        loading={panel.isSyncing}
        loadingPosition="start"
        onClick={() => panel.syncNow()}
      >
        立即更新
      </Button>
      {lastPullAt && (
        <p className={styles.lastPull}>上次更新: {lastPullAt.toIso().slice(0, 16).replace('T', ' ')}</p>
      )}
    </footer>
  );
}
