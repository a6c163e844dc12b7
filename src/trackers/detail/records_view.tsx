/*
 * Draws the records of an opened tracker from its `TrackerDetailState`, which holds all data shown
 * here. Nothing but an empty frame appears until the records are read; then comes either a hint
 * that there are none or the timeline, with the summary and a heading scrolling above its rows.
 * The buttons stand outside the timeline, so they stay in place while it scrolls.
 */
import FormatListBulletedRounded from '@mui/icons-material/FormatListBulletedRounded';
import InboxOutlined from '@mui/icons-material/InboxOutlined';
import { EmptyState } from '../../ui_common/cards/empty_state.tsx';
import { usePhoneLayout } from '../../ui_common/look/use_phone_layout.tsx';
import { AssistantButton } from './assistant_button.tsx';
import { OverviewSection } from './overview/overview_section.tsx';
import { SectionHeader } from './overview/section_header.tsx';
import { RecordButton } from './record_button.tsx';
import styles from './records_view.module.css';
import { RecordTimeline } from './timeline/record_timeline.tsx';
import type { TrackerDetailState } from './tracker_detail.ts';

interface RecordsViewProps {
  readonly detail: TrackerDetailState;
  /** Whether there is a button for a new record above the records. */
  readonly hasNewButton?: boolean;
}

/** 追踪详情: a summary, and all records. */
export function RecordsView({ detail, hasNewButton = false }: RecordsViewProps) {
  const { records, item, today, props } = detail;
  const isPhone = usePhoneLayout();
  // False only for a tracker without check-in, on a wide layout, whose caller already has a button
  // above. The hint for an empty tracker depends on it too, since it points to this button.
  const hasButton = isPhone || item.isCheckIn || !hasNewButton;
  // Before loading ends, an empty list does not mean that there are no records, so the empty state
  // must wait.
  if (!detail.isLoaded) return <div className={styles.view} />;
  return (
    <div className={styles.view}>
      {records.length === 0 ? (
        <EmptyState
          icon={InboxOutlined}
          text="还没有追踪"
          hint={hasButton ? '使用右下角按钮开始记录吧' : undefined}
        />
      ) : (
        <RecordTimeline records={records} focusedId={props.recordId} today={today} services={props.services}>
          <OverviewSection detail={detail} title="数据概览" />
          <SectionHeader icon={<FormatListBulletedRounded />} title="追踪明细" />
        </RecordTimeline>
      )}
      <div className={styles.buttons}>
        <AssistantButton detail={detail} />
        {hasButton && <RecordButton detail={detail} />}
      </div>
    </div>
  );
}
