/*
 * Lists the periods with their dates, length, cycle and notes, and offers to add, correct or
 * delete one. The page state decides how many rows are shown, and showMore raises that number.
 * Editor and deletion are both started through the guard of the page state; the list itself
 * changes no record.
 */
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import EditOutlined from '@mui/icons-material/EditOutlined';
import Button from '@mui/material/Button';
import { type RefObject, useContext } from 'react';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { RowButton } from '../../ui_common/rows/row_button.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { confirmDeletePeriod } from '../page/editor/confirm_delete_period.ts';
import { openPeriodEditor } from '../page/editor/open_cycle_editor.tsx';
import type { CyclePeriod } from '../rules/cycle_period.ts';
import { formatCyclePeriodDates } from '../rules/cycle_statistics.ts';
import type { CycleStatisticsState } from './cycle_statistics_page.ts';
import styles from './period_history.module.css';

interface PeriodHistoryProps {
  readonly page: CycleStatisticsState;
  /**
   * Set on the section, so that the page can scroll to it.
   */
  readonly place: RefObject<HTMLElement | null>;
}

/** The list 经期记录: all periods, to be corrected or deleted. */
export function PeriodHistory({ page, place }: PeriodHistoryProps) {
  const services = useContext(ServicesContext);
  const { cycles, guard, visibleHistoryRows } = page;
  // The newest comes first, so the next entry is the period before. It is looked up in the full
  // list and not in the visible part, which gives the last visible row its cycle too.
  const { periods, today } = cycles;
  // With 45 periods and 20 rows this is 25. It is 0 or less once all are shown, and the button
  // goes away.
  const hiddenCount = periods.length - visibleHistoryRows;
  // Without arguments it opens the editor on today with no period, to add one. The button must
  // therefore call it from a function of its own, or the click event would be taken for the day.
  const edit = (day = today, period: CyclePeriod | null = null) =>
    guard.runCyclePageAction(() => openPeriodEditor(services, day, period));
  return (
    <section ref={place} aria-label="经期记录">
      <header className={styles.header}>
        <h2>经期记录</h2>
        <Button onClick={() => edit()}>补记</Button>
      </header>
      {periods.length === 0 && <p className={styles.nothing}>还没有经期记录，可以补记最近一次。</p>}
      <ul className={styles.periods}>
        {periods.slice(0, visibleHistoryRows).map((period, place) => (
          <li key={period.uuid}>
            <RowButton className={styles.row} onClick={() => edit(period.start, period)}>
              <span className={styles.dates}>{formatCyclePeriodDates(period)}</span>
              <span className={styles.details}>{detailsOf(period, periods[place + 1])}</span>
            </RowButton>
            <CvAppBarActionButton
              icon={<EditOutlined />}
              tooltip="修改这次经期"
              onClick={() => edit(period.start, period)}
            />
            <CvAppBarActionButton
              icon={<DeleteOutlineRounded />}
              tooltip="删除这次经期"
              onClick={() => guard.runCyclePageAction(() => confirmDeletePeriod(services, period))}
            />
          </li>
        ))}
      </ul>
      {hiddenCount > 0 && (
        <Button fullWidth onClick={() => page.showMore()}>
          显示更多（还有 {hiddenCount}次）
        </Button>
      )}
    </section>
  );
}

/**
 * The cycle is counted from the start of the period before to this start: 6 December to 30
 * December is 24 days. The oldest period has none before it and shows no cycle.
 */
function detailsOf({ start, lengthDays, notes }: CyclePeriod, before: CyclePeriod | undefined): string {
  const parts = [
    lengthDays === null ? '进行中' : `经期 ${lengthDays} 天`,
    before && `周期 ${start.daysSince(before.start)} 天`,
    notes,
  ];
  // Drops the missing cycle and empty notes, so that no separator is left without text.
  return parts.filter(Boolean).join(' · ');
}
