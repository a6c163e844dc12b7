/*
 * Draws one waiting change as a card: its icon, name, operation and place, and a status line that
 * may count down. The name and place are worked out from the entry and the panel's `changes`,
 * while the status is asked of the panel anew on each draw, because it depends on the clock and on
 * what is being sent. The ticker makes the card follow the seconds without the whole panel being
 * redrawn. Presses on retry and remove are passed to the panel.
 */
import CategoryOutlined from '@mui/icons-material/CategoryOutlined';
import CheckCircleOutlined from '@mui/icons-material/CheckCircleOutlined';
import CloseRounded from '@mui/icons-material/CloseRounded';
import DoneRounded from '@mui/icons-material/DoneRounded';
import ErrorOutlineRounded from '@mui/icons-material/ErrorOutlineRounded';
import EventOutlined from '@mui/icons-material/EventOutlined';
import FolderOutlined from '@mui/icons-material/FolderOutlined';
import FormatListBulletedRounded from '@mui/icons-material/FormatListBulletedRounded';
import LabelOutlined from '@mui/icons-material/LabelOutlined';
import PendingOutlined from '@mui/icons-material/PendingOutlined';
import RefreshRounded from '@mui/icons-material/RefreshRounded';
import ScheduleRounded from '@mui/icons-material/ScheduleRounded';
import SchoolOutlined from '@mui/icons-material/SchoolOutlined';
import StickyNote2Outlined from '@mui/icons-material/StickyNote2Outlined';
import TimelineRounded from '@mui/icons-material/TimelineRounded';
import WorkHistoryOutlined from '@mui/icons-material/WorkHistoryOutlined';
import type SvgIcon from '@mui/material/SvgIcon';
import type { ReactNode } from 'react';
import { tickerKey } from '../../app_state/device_services.ts';
import type { SyncEntityType } from '../../app_state/enumerations.ts';
import { PillBadge } from '../../ui_common/cards/pill_badge.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import type { SyncQueueEntry } from '../queue/sync_queue_entry.ts';
import type { WaitingChanges } from '../unsent/waiting_changes.ts';
import styles from './sync_queue_item_card.module.css';
import { SyncSpinningIcon } from './sync_spinning_icon.tsx';
import {
  type ChangeStatus,
  operations,
  syncQueueEntryKindLabel,
  syncQueueEntryTargetName,
} from './waiting_change.ts';

const kindIcons: Readonly<Record<SyncEntityType, typeof SvgIcon>> = {
  event: EventOutlined,
  todo: CheckCircleOutlined,
  category: FolderOutlined,
  record: TimelineRounded,
  note: StickyNote2Outlined,
  arrange: WorkHistoryOutlined,
  todoList: FormatListBulletedRounded,
  todoTag: LabelOutlined,
  recordCategory: CategoryOutlined,
  course: SchoolOutlined,
  noteGroup: FolderOutlined,
  recordGroup: FolderOutlined,
  recordTag: LabelOutlined,
};

/**
 * Ready-made elements, which React allows to stand in many cards at once. Their size is inherited,
 * so the style of the status line sets it.
 */
const toneIcons: Readonly<Record<ChangeStatus['tone'], ReactNode>> = {
  sending: <SyncSpinningIcon />,
  failed: <ErrorOutlineRounded fontSize="inherit" />,
  waiting: <ScheduleRounded fontSize="inherit" />,
  queued: <PendingOutlined fontSize="inherit" />,
  done: <DoneRounded fontSize="inherit" />,
};

/** What a card needs of the panel that it is in. */
interface ChangesPanel {
  /**
   * Needed to find the record behind an entry, from which the title and the place are taken.
   */
  readonly changes: WaitingChanges;
  /**
   * Has to be cheap and free of side effects: each card calls it while drawing and again for the
   * ticker. With 5 seconds left the text differs a second later; with 3 hours left it stays the
   * same for many ticks.
   */
  statusOf(entry: SyncQueueEntry): ChangeStatus;
  retry(entry: SyncQueueEntry): void;
  /**
   * Asks the user first, so a press doesn't mean that the change goes. The card takes nothing off
   * the list itself.
   */
  remove(entry: SyncQueueEntry): Promise<void>;
}

interface SyncQueueItemCardProps {
  /**
   * During a hold this may be an entry that has already arrived. Whether it still waits is known
   * from statusOf(), not from the entry.
   */
  readonly entry: SyncQueueEntry;
  readonly panel: ChangesPanel;
}

/** Shows one change that waits, and what becomes of it. */
export function SyncQueueItemCard({ entry, panel }: SyncQueueItemCardProps) {
  // The text may count the seconds.
  useNotifier(useService(tickerKey).seconds, () => panel.statusOf(entry).text);
  // The tone picks the card's style, the mark and whether there are buttons. An error message
  // gives 'failed' and a retry time without a message gives 'waiting', both with retry and remove;
  // 'sending', 'queued' and 'done' have neither button.
  const { tone, text } = panel.statusOf(entry);
  const { label, color } = operations[entry.operationType];
  const Icon = kindIcons[entry.entityType];
  return (
    <li className={`${styles.card} ${styles[tone]}`}>
      <Icon className={styles.kind ?? ''} />
      <div className={styles.texts}>
        <div className={styles.head}>
          <span className={styles.title}>{syncQueueEntryTargetName(panel.changes, entry)}</span>
          <PillBadge text={label} color={color} />
        </div>
        <div className={styles.place}>{syncQueueEntryKindLabel(panel.changes, entry)}</div>
        <div className={styles.status}>
          <span className={styles.mark}>{toneIcons[tone]}</span>
          <span className={styles.statusText}>{text}</span>
          {(tone === 'failed' || tone === 'waiting') && (
            <span className={styles.actions}>
              <CvAppBarActionButton
                icon={<RefreshRounded />}
                iconSize={18}
                size={32}
                tooltip="重试"
                onClick={() => panel.retry(entry)}
              />
              <CvAppBarActionButton
                icon={<CloseRounded />}
                iconSize={18}
                size={32}
                tooltip="移除"
                onClick={() => panel.remove(entry)}
              />
            </span>
          )}
        </div>
      </div>
    </li>
  );
}
