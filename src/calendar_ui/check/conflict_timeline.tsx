/*
 * Draws the appointments of a conflict group as bars on a common time axis, with the group's start
 * and end above them. Bar turns times into shares of the group's length and hands them to the
 * style sheet as custom properties.
 */
import type { CSSProperties } from 'react';
import type { DateTime } from '../../base/time/date_time.ts';
import { clockText } from '../../calendar_core/days/date_texts.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import { cssColor } from '../../ui_common/look/color.ts';
import { useItemColor } from '../day/use_item_color.tsx';
import { titleText } from './audit_texts.ts';
import styles from './conflict_timeline.module.css';
import type { ConflictGroup } from './schedule_analysis.ts';

interface ConflictTimelineProps {
  readonly group: ConflictGroup;
  /** How many bars are drawn: of a long chain not all at once. */
  readonly drawnCount: number;
}

/** Shows what overlaps. The rows below say the same to a screen reader. */
export function ConflictTimeline({ group, drawnCount }: ConflictTimelineProps) {
  const { start, end, instances } = group;
  return (
    <div className={styles.timeline} aria-hidden>
      <p className={styles.ends}>
        {clockText(start)}
        <span>{clockText(end)}</span>
      </p>
      {instances.slice(0, drawnCount).map(({ entry }) => (
        <Bar key={entry.id} entry={entry} group={group} />
      ))}
    </div>
  );
}

interface BarProps {
  readonly entry: ViewEntry;
  readonly group: ConflictGroup;
}

/**
 * One bar. An entry without an end gets the length 0%.
 */
function Bar({ entry, group }: BarProps) {
  const color = cssColor(useItemColor(entry.color));
  // In a group from 9:00 to 12:00, an entry from 10:30 to 12:00 has 50% before it and is 50% long.
  // The group must last longer than zero, or this divides by zero.
  const percentOf = (from: DateTime, to: DateTime) =>
    `${(100 * to.since(from)) / group.end.since(group.start)}%`;
  // React's style type knows no custom properties, hence the cast below.
  const place = {
    '--own': color,
    '--before': percentOf(group.start, entry.start),
    '--length': percentOf(entry.start, entry.end ?? entry.start),
  };
  return (
    <span className={styles.bar} style={place as CSSProperties}>
      {titleText(entry)}
    </span>
  );
}
