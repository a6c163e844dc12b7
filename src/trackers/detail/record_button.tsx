/*
 * Draws the button that makes a new record, in one of two forms chosen by `item.isCheckIn`. A
 * plain tracker gets a round button that calls `addRecord`, a check-in tracker a wide one that
 * calls `quickCheckIn` by the tracker's name. Both hand on the pressed element along with the
 * call.
 */
import AddRounded from '@mui/icons-material/AddRounded';
import CheckCircleRounded from '@mui/icons-material/CheckCircleRounded';
import Fab from '@mui/material/Fab';
import { quickCheckIn } from '../list/quick_check_in.tsx';
import { addRecord } from './add_record.tsx';
import styles from './record_button.module.css';
import type { TrackerDetailState } from './tracker_detail.ts';

/** The button for a new record, which lies over the lower end of the records. */
export function RecordButton({ detail }: { readonly detail: TrackerDetailState }) {
  const { item, countToday } = detail;
  if (!item.isCheckIn) {
    return (
      <Fab
        color="primary"
        aria-label="新建追踪记录"
        onClick={({ currentTarget }) => addRecord(detail, currentTarget)}
      >
        <AddRounded />
      </Fab>
    );
  }
  // The count of today changes icon and text: at 0 it offers a first check-in, at 2 it offers one
  // more and adds that 2 were made today.
  return (
    <Fab
      variant="extended"
      color="primary"
      onClick={({ currentTarget }) =>
        quickCheckIn(detail.props.services, item.name, currentTarget, { isUnlocked: true })
      }
    >
      {countToday > 0 ? <AddRounded /> : <CheckCircleRounded />}
      <span className={styles.label}>
        {countToday > 0 ? '再记一次' : '打卡'}
        {countToday > 0 && <small>今日已打卡 {countToday} 次</small>}
      </span>
    </Fab>
  );
}
