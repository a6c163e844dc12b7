/*
 * Draws one group of clashing appointments as a card: the day and time, a timeline of bars, and a
 * row for each drawn appointment. The group supplies what is shown, while presses go to the shared
 * audit state, which opens an appointment or ignores the whole group. Nothing is changed here.
 */
import CalendarTodayRounded from '@mui/icons-material/CalendarTodayRounded';
import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import VisibilityOffOutlined from '@mui/icons-material/VisibilityOffOutlined';
import Button from '@mui/material/Button';
import { monthDayText } from '../../calendar_core/days/date_texts.ts';
import { cssColor } from '../../ui_common/look/color.ts';
import { RowButton } from '../../ui_common/rows/row_button.tsx';
import { useDrawnCount } from '../day/use_drawn_count.tsx';
import { useItemColor } from '../day/use_item_color.tsx';
import styles from './audit_card.module.css';
import { spanText, titleText } from './audit_texts.ts';
import { ConflictTimeline } from './conflict_timeline.tsx';
import type { AuditInstance, ConflictGroup } from './schedule_analysis.ts';
import type { ScheduleAuditState } from './schedule_audit.ts';

interface ConflictCardProps {
  readonly audit: ScheduleAuditState;
  /**
   * Its start and end span the whole group, so spanText can take the group as it takes a single
   * entry.
   */
  readonly group: ConflictGroup;
}

/** Appointments that take place at the same time. */
export function ConflictCard({ audit, group }: ConflictCardProps) {
  const { start, instances } = group;
  // Timeline and list are cut at the same count, so that a bar and its row appear together.
  // watchEnd sits on an empty last item, which is there only while some instances are still
  // undrawn; without it the hook would have no element to watch.
  const { drawnCount, watchEnd } = useDrawnCount(group.key);
  // Compared with the day the audit holds, not with the clock, so the card agrees with the rest of
  // the check.
  const day = start.isSameDay(audit.today) ? '今天' : monthDayText(start);
  return (
    <li className={styles.card}>
      <header className={styles.header}>
        <h3>
          {day} {spanText(group)}
        </h3>
      </header>
      <ConflictTimeline group={group} drawnCount={drawnCount} />
      <ul className={styles.rows}>
        {instances.slice(0, drawnCount).map(instance => (
          <ConflictRow key={instance.entry.id} audit={audit} instance={instance} />
        ))}
        {drawnCount < instances.length && <li ref={watchEnd} aria-hidden />}
      </ul>
      <footer className={styles.footer}>
        点击具体日程可查看或编辑
        <Button
          size="small"
          startIcon={<VisibilityOffOutlined />}
          onClick={() => audit.ignoreConflictGroup(group)}
        >
          本次忽略
        </Button>
      </footer>
    </li>
  );
}

interface ConflictRowProps {
  readonly audit: ScheduleAuditState;
  readonly instance: AuditInstance;
}

/**
 * One appointment of the group. It is a component of its own because useItemColor is a hook, and a
 * hook must not be called in the loop over a changing number of instances. The pressed element is
 * passed along with the instance.
 */
function ConflictRow({ audit, instance }: ConflictRowProps) {
  const { entry, calendarName, accountName } = instance;
  const color = cssColor(useItemColor(entry.color));
  return (
    <li className={styles.row}>
      <span className={styles.dot} style={{ background: color }} />
      <RowButton onClick={event => audit.openAuditInstance(instance, event.currentTarget)}>
        <span className={styles.title}>{titleText(entry)}</span>
        <span className={styles.details}>
          <CalendarTodayRounded />
          {calendarName} · {accountName}
        </span>
      </RowButton>
      <span className={styles.time}>{spanText(entry)}</span>
      <ChevronRightRounded className={styles.chevron} />
    </li>
  );
}
