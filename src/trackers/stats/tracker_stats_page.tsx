import { PageHeader } from '../../ui_common/pages/page_header.tsx';
import styles from './tracker_stats.module.css';
import { TrackerStats } from './tracker_stats.tsx';

/** The same in a page of its own, opened with the name of the tracker. */
export function TrackerStatsPage({ input }: { readonly input: string }) {
  return (
    <main className={styles.page}>
      <PageHeader title={input} />
      <TrackerStats name={input} />
    </main>
  );
}
