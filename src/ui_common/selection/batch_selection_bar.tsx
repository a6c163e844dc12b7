import CloseRounded from '@mui/icons-material/CloseRounded';
import DriveFileMoveOutlined from '@mui/icons-material/DriveFileMoveOutlined';
import Button from '@mui/material/Button';
import { CvAppBarActionButton } from '../rows/cv_app_bar_action_button.tsx';
import { useTouchScreen } from '../segments/use_touch_screen.tsx';
import styles from './batch_selection_bar.module.css';
import { useSelectionKeys } from './use_selection_keys.tsx';

interface BatchSelectionBarProps {
  /** What the bar says: 已选 3 条 */
  readonly text: string;
  /** What the button that moves items is called: 移动已选便签到分组 */
  readonly moveLabel: string;
  readonly onSelectAll: () => void;
  /** Moves the chosen items. Null while there is nothing to move. */
  readonly onMove: (() => void) | null;
  readonly onEnd: () => void;
}

/** The bar above a list while several of its items are chosen, to be moved to a group. */
export function BatchSelectionBar({ text, moveLabel, onSelectAll, onMove, onEnd }: BatchSelectionBarProps) {
  const size = useTouchScreen() ? 44 : 36;
  useSelectionKeys({ onSelectAll, onEnd });
  return (
    <div role="toolbar" aria-label="批量整理" className={styles.bar}>
      <CvAppBarActionButton icon={<CloseRounded />} tooltip="结束批量整理" size={size} onClick={onEnd} />
      <span role="status" className={styles.text}>
        {text}
      </span>
      <Button size="small" className={styles.all} onClick={onSelectAll}>
        全选
      </Button>
      <CvAppBarActionButton
        icon={<DriveFileMoveOutlined />}
        tooltip={moveLabel}
        size={size}
        onClick={onMove ?? undefined}
      />
    </div>
  );
}
