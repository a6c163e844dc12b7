/*
 * Draws one duplicated appointment as a card, with a row for each series that holds a copy. Rows
 * read their selection from the shared audit state and send presses back to it, so the tick and
 * the badge follow the same value. A badge tells what will become of the series, or why it has to
 * stay.
 */
import CalendarTodayRounded from '@mui/icons-material/CalendarTodayRounded';
import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import Checkbox from '@mui/material/Checkbox';
import { monthDayText } from '../../calendar_core/days/date_texts.ts';
import { PillBadge } from '../../ui_common/cards/pill_badge.tsx';
import { Hint } from '../../ui_common/hints/hint.tsx';
import { usePalette } from '../../ui_common/look/app_theme_provider.tsx';
import { cssColor } from '../../ui_common/look/color.ts';
import { RowButton } from '../../ui_common/rows/row_button.tsx';
import { useItemColor } from '../day/use_item_color.tsx';
import styles from './audit_card.module.css';
import { spanText, titleText } from './audit_texts.ts';
import type { DuplicateGroup, DuplicateSeries } from './schedule_analysis.ts';
import type { ScheduleAuditState } from './schedule_audit.ts';

interface DuplicateCardProps {
  readonly audit: ScheduleAuditState;
  readonly group: DuplicateGroup;
}

/** An appointment, and the calendars that have a copy of it. */
export function DuplicateCard({ audit, group }: DuplicateCardProps) {
  // Both hold the same copies, sorted in two ways. A daily event that stands in two calendars for
  // 7 days gives 7 occurrences of 2 copies each, and 2 series of 7 instances each.
  const { occurrences, series } = group;
  // The copies share title and time, so the first one of the first occurrence can speak for the
  // card.
  const [[{ entry }]] = occurrences;
  // One recurring series is enough for the badge, even if its copy is a single event.
  const isRecurring = series.some(({ instances }) => instances[0].event.recurrence);
  return (
    <li className={styles.card}>
      <header className={styles.header}>
        <h3>{titleText(entry)}</h3>
        {isRecurring && <PillBadge text="循环" />}
        <p>
          {occurrences.length > 1
            ? `当前范围命中 ${occurrences.length} 个重复实例`
            : `${monthDayText(entry.start)}${entry.allDay ? ' · 全天' : ` ${spanText(entry)}`}`}
        </p>
      </header>
      <ul className={styles.rows}>
        {series.map(each => (
          <SeriesRow key={each.key} audit={audit} group={group} series={each} />
        ))}
      </ul>
    </li>
  );
}

/**
 * One row stands for all instances of a series in the range, and its tick selects them together.
 */
interface SeriesRowProps extends DuplicateCardProps {
  readonly series: DuplicateSeries;
}

function SeriesRow({ audit, group, series }: SeriesRowProps) {
  const { instances } = series;
  // The calendar, the account and the block reason are read from the first instance, and a press
  // on the row opens that one, even when the series has more.
  const [first] = instances;
  const { calendarName, accountName, blockReason } = first;
  const color = cssColor(useItemColor(first.entry.color));
  const isSelected = audit.isSelected(group, series);
  return (
    <li className={styles.row}>
      <Checkbox
        checked={isSelected}
        // The box stays pressable, since a press says why the event cannot be deleted.
        className={`${styles.tick} ${blockReason ? styles.blocked : ''}`}
        slotProps={{
          input: { 'aria-label': `选择「${calendarName}」中的日程`, 'aria-disabled': blockReason !== null },
        }}
        onChange={() => audit.toggleDuplicateSelection(group, series)}
      />
      <span className={styles.tile} style={{ color }}>
        <CalendarTodayRounded />
      </span>
      <RowButton onClick={event => audit.openAuditInstance(first, event.currentTarget)}>
        <span className={styles.title}>{calendarName}</span>
        <span className={styles.details}>
          {instances.length > 1 && `${instances.length} 个实例 · `}
          {accountName}
        </span>
      </RowButton>
      <SeriesBadge series={series} isKept={series.key === group.keepSeriesKey} isSelected={isSelected} />
      <ChevronRightRounded className={styles.chevron} />
    </li>
  );
}

interface SeriesBadgeProps {
  readonly series: DuplicateSeries;
  readonly isKept: boolean;
  /**
   * Matters only for a series that can be deleted and is not the one to keep.
   */
  readonly isSelected: boolean;
}

const [green, orange] = [0xff43a047, 0xfffb8c00];

/**
 * The order of the checks decides the badge. A read-only calendar also has a block reason, so it
 * has to be asked about first, or its row would say that it needs separate handling. The series to
 * keep says so even while it is selected.
 */
function SeriesBadge({ series, isKept, isSelected }: SeriesBadgeProps) {
  const { error } = usePalette();
  const [{ isWritable, blockReason }] = series.instances;
  if (!isWritable) return <PillBadge text="只读" />;
  if (blockReason) {
    return (
      <Hint title={blockReason} describeChild>
        <span className={styles.hinted}>
          <PillBadge text="需单独处理" color={orange} />
        </span>
      </Hint>
    );
  }
  if (isKept) return <PillBadge text="建议保留" color={green} />;
  // Without a selection this gives false, for which React draws nothing.
  return isSelected && <PillBadge text="待删除" color={error} />;
}
