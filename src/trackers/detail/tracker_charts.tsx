import type { ReactNode } from 'react';
import { PageKey } from '../../app_state/page_opener.ts';
import { useFetched } from '../../ui_common/state/use_fetched.tsx';

/** The charts of a tracker in a page of their own, opened with its name. */
export const trackerChartsPageKey = new PageKey<string>('trackerCharts');

interface TrackerChartsProps {
  readonly name: string;
  /** Stands below the charts. */
  readonly children: ReactNode;
}

const fetchStats = async () => (await import('../stats/tracker_stats.tsx')).TrackerStats;

/** The charts of a tracker within another view. */
export function TrackerCharts({ name, children }: TrackerChartsProps) {
  const Stats = useFetched(fetchStats, true);
  return (
    Stats && (
      <Stats name={name} chartFirst>
        {children}
      </Stats>
    )
  );
}
