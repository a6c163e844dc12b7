/*
 * Connects the month grid to the page state, which owns the shown month and the selected day and
 * takes the grid's changes through callbacks. Nothing here listens to that state, so whoever draws
 * this has to redraw it after a change.
 */
import { PagedMonth } from '../../../month_grid/small/paged_month.tsx';
import { describeCycleDay } from '../../rules/cycle_day.ts';
import type { CyclePageState } from '../cycle_page.ts';
import { CycleSectionCard } from '../look/cycle_section_card.tsx';
import { CycleDayFace } from './cycle_day_face.tsx';
import { CycleMarkLegend } from './cycle_mark_legend.tsx';
import styles from './cycle_month.module.css';

/** The months with what is recorded and expected of each day. */
export function CycleMonth({ page }: { readonly page: CyclePageState }) {
  // The name and the face of a day both come from `dayOf`, so they describe the same data.
  return (
    <CycleSectionCard className={styles.card} aria-label="月历">
      <PagedMonth
        index={page.monthIndex}
        onIndexChange={index => page.showMonth(index)}
        selected={page.selectedDay}
        onSelect={day => page.selectDay(day)}
        today={page.today}
        weekStart={page.weekStart}
        rowHeight="var(--cycle-row)"
        nameOf={day => describeCycleDay(page.dayOf(day))}
        drawDay={(day, isInMonth) => <CycleDayFace day={page.dayOf(day)} isInMonth={isInMonth} />}
      />
      <CycleMarkLegend />
      {page.missingEstimate && <p className={styles.missing}>{page.missingEstimate}</p>}
    </CycleSectionCard>
  );
}
