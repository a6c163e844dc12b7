/*
 * Renders a card that counts the records waiting to be taken over and offers to merge them. The
 * button doesn't merge by itself: it hands the page a callback that lists the records in a dialog
 * and resolves to the user's answer. While the page's guard is busy, the button is disabled and
 * says so.
 */
import Button from '@mui/material/Button';
import { useContext } from 'react';
import { type Presenter, presenterKey } from '../../../ui_common/dialogs/presenter.ts';
import { ServicesContext } from '../../../ui_common/state/services_context.tsx';
import { cycleEntityLine } from '../../rules/day_texts.ts';
import type { CycleManager } from '../../store/cycle_manager.ts';
import type { CyclePageState } from '../cycle_page.ts';
import { CycleSectionCard } from '../look/cycle_section_card.tsx';
import styles from './sync_cards.module.css';

/**
 * Taken from the manager's own property, so the dialog accepts whatever list type the manager
 * gives.
 */
type GuestRecords = CycleManager['pendingGuestRecords'];

/** Offers to take over what was recorded here before signing in, if there is anything. */
export function GuestRecordsCard({ page }: { readonly page: CyclePageState }) {
  const services = useContext(ServicesContext);
  const records = page.cycles.pendingGuestRecords;
  if (records.length === 0) return null;
  const isBusy = page.guard.isBusy.value;
  // Holds the list of this render, so the dialog shows the same records that the heading counted.
  // Nothing opens until the page calls it.
  const review = () => reviewGuestRecords(services.get(presenterKey), records);
  return (
    <CycleSectionCard aria-label="登录前的记录" className={styles.guests}>
      <h2>还有 {records.length} 条登录前的本机记录</h2>
      <p>记录仍保留在本机，可查看并合并到当前账号。</p>
      <Button disabled={isBusy} onClick={() => page.mergeGuestRecords(review)}>
        {isBusy ? '正在处理…' : '查看并合并'}
      </Button>
    </CycleSectionCard>
  );
}

async function reviewGuestRecords(presenter: Presenter, records: GuestRecords): Promise<boolean> {
  const confirmed = await presenter.showSharedDialog<boolean>(
    '合并登录前的本机记录',
    () => (
      <div className={styles.review}>
        <p>
          先核对当前账号已有记录，再合并本机记录。重叠的经期或同一天的记录会保留在本机，不覆盖账号已有内容。
        </p>
        <ul>
          {records.map(record => (
            <li key={JSON.stringify(record.toJson())}>{cycleEntityLine(record)}</li>
          ))}
        </ul>
      </div>
    ),
    {
      width: 480,
      actions: close => (
        <>
          <Button onClick={() => close(null)}>暂不合并</Button>
          <Button variant="contained" onClick={() => close(true)}>
            确认合并
          </Button>
        </>
      ),
    },
  );
  // The button for not merging closes with null, so the comparison turns every result but an
  // explicit true into a refusal.
  return confirmed === true;
}
