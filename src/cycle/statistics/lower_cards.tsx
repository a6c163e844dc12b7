/*
 * Puts the chart card, the feelings and the list of periods below each other, all fed from the one
 * page state. A choice of series goes back to that state through selectSeries.
 */
import type { RefObject } from 'react';
import { ChangeCard } from './change_card.tsx';
import type { CycleStatisticsState } from './cycle_statistics_page.ts';
import { FeelingsCard } from './feelings_card.tsx';
import styles from './lower_cards.module.css';
import { PeriodHistory } from './period_history.tsx';

interface LowerCardsProps {
  readonly page: CycleStatisticsState;
  readonly history: RefObject<HTMLElement | null>;
}

/** The cards below the first one: the charts, and all periods. */
export function LowerCards({ page, history }: LowerCardsProps) {
  // The state object changes in place, so the same page may hold new values. They have to be read
  // at each render.
  const { figures, showPeriodLengths } = page;
  return (
    <>
      <ChangeCard
        statistics={figures}
        showPeriodLengths={showPeriodLengths}
        onChange={isChosen => page.selectSeries(isChosen)}
      />
      <FeelingsCard summary={figures.feelings} />
      <PeriodHistory page={page} place={history} />
      <p className={styles.footnote}>图表展示实际记录，不代表医学判断。</p>
    </>
  );
}
