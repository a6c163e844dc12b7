/*
 * Lays out the statistics page: a header, and a scrolling list inside LoadedCycles. Cards makes
 * the page state and hands it on; the summary is drawn first, the lower cards in a later render
 * from a module of their own. The page holds the refs of the list and of the history section,
 * which lets the header button scroll from one to the other.
 */
import ViewListOutlined from '@mui/icons-material/ViewListOutlined';
import Button from '@mui/material/Button';
import { type RefObject, useContext, useDeferredValue, useRef } from 'react';
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import { PageHeader } from '../../ui_common/pages/page_header.tsx';
import { glideScroll } from '../../ui_common/scroll/glide_scroll.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { LoadedCycles } from '../page/loaded_cycles.tsx';
import { CycleColors } from '../page/look/cycle_colors.tsx';
import styles from './cycle_statistics_page.module.css';
import { CycleStatisticsState } from './cycle_statistics_page.ts';
import { SummaryCard } from './summary_card.tsx';

/**
 * The dynamic import lets the chart code load apart from the page.
 */
const LowerCards = fetchedPage(async () => (await import('./lower_cards.tsx')).LowerCards);

/** The page 记录与统计. */
export function CycleStatisticsPage() {
  const list = useRef<HTMLDivElement>(null);
  const history = useRef<HTMLElement>(null);

  function scrollToHistory(): void {
    // The history section is missing until the lower cards are drawn. A tap before that does
    // nothing.
    if (!list.current || !history.current) return;
    // Both tops are measured from the window, so their difference is how far the section is from
    // the top of the list now. With tops of 860 and 60 and a scroll position of 100, the target is
    // 800 + 100 = 900.
    const distance = history.current.getBoundingClientRect().top - list.current.getBoundingClientRect().top;
    glideScroll(list.current, list.current.scrollTop + distance, 220, () => {});
  }

  return (
    <CycleColors className={styles.page}>
      <PageHeader title="记录与统计">
        <Button startIcon={<ViewListOutlined />} onClick={scrollToHistory}>
          经期记录
        </Button>
      </PageHeader>
      <LoadedCycles>
        <div ref={list} className={styles.list}>
          <Cards history={history} />
        </div>
      </LoadedCycles>
    </CycleColors>
  );
}

/**
 * Stands apart from the page so that it can be placed inside LoadedCycles: the state reads the
 * records as soon as it is constructed.
 */
function Cards({ history }: { readonly history: RefObject<HTMLElement | null> }) {
  const services = useContext(ServicesContext);
  const page = useViewState(CycleStatisticsState, { services });
  const { figures, cycles } = page;
  // Charts take longer than all else, and are not what is seen first.
  const hasLowerCards = useDeferredValue(true, false);
  return (
    <div className={styles.cards}>
      <SummaryCard
        periods={cycles.periods}
        statistics={figures}
        daysWithFeelings={figures.daysWithFeelings}
      />
      {hasLowerCards && <LowerCards page={page} history={history} />}
    </div>
  );
}
