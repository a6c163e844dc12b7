/*
 * Shows the problem text of the page's sync beside a button that tries again.
 */
import CloudOffRounded from '@mui/icons-material/CloudOffRounded';
import Button from '@mui/material/Button';
import type { CyclePageState } from '../cycle_page.ts';
import { CycleSectionCard } from '../look/cycle_section_card.tsx';
import styles from './sync_cards.module.css';

/** Says what the last sync has left undone, if anything. */
export function SyncProblemCard({ page }: { readonly page: CyclePageState }) {
  const { sync, guard } = page;
  // Covers a page without a sync as well as a sync without a problem. Past this point sync is
  // known to be there, which the button's sync.isBusy relies on.
  if (!sync?.problem) return null;
  return (
    <CycleSectionCard aria-label="云同步" className={styles.problem}>
      <CloudOffRounded />
      <p>
        {sync.problem}
        <br />
        本机记录已保存。
      </p>
      <Button disabled={sync.isBusy || guard.isBusy.value} onClick={() => page.retrySync()}>
        重试
      </Button>
    </CycleSectionCard>
  );
}
