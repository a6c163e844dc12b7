import CloudDoneOutlined from '@mui/icons-material/CloudDoneOutlined';
import { useContext } from 'react';
import { SyncQueueItemCard } from '../../cloud/ui/sync_queue_item_card.tsx';
import { EmptyState } from '../../ui_common/cards/empty_state.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import styles from './unsent_changes.module.css';
import { UnsentChangesState } from './unsent_changes.ts';

/** What a linked account has not taken, with what can be done about it. */
export function UnsentChangesPage({ input }: { readonly input: { readonly accountId: string } }) {
  const services = useContext(ServicesContext);
  const panel = useViewState(UnsentChangesState, { services, ...input });
  if (panel.entries.length === 0) return <EmptyState icon={CloudDoneOutlined} text="所有更改都已同步" />;
  return (
    <ul className={styles.rows}>
      {panel.entries.map(entry => (
        <SyncQueueItemCard key={entry.key} entry={entry} panel={panel} />
      ))}
    </ul>
  );
}
