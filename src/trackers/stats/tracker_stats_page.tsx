import { PageHeader } from '../../ui_common/pages/page_header.tsx';
import styles from './tracker_stats.module.css';
import { TrackerStats } from './tracker_stats.tsx';

/** The charts of a tracker in a page of their own, opened with its name. */
export function TrackerStatsPage({ input }: { readonly input: string }) {
  return (
    <main className={styles.page}>
      <PageHeader title={input} />
      <TrackerStats name={input} />
    </main>
  );
}
