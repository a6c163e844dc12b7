/*
 * Asks before deleting a period, and deletes it by its uuid only after consent.
 */
import type { Services } from '../../../app_state/services.ts';
import { presenterKey } from '../../../ui_common/dialogs/presenter.ts';
import type { CyclePeriod } from '../../rules/cycle_period.ts';
import { cycleManagerKey } from '../../store/cycle_manager.ts';
import { confirmedForAccount } from '../../store/for_account.ts';

/** Deletes a period if the user agrees. Fails when it could not be deleted. */
export async function confirmDeletePeriod(services: Services, { uuid }: CyclePeriod): Promise<void> {
  const message = [
    '将同时删除这次经期日期内的每日感受与附加记录，并清除对应的结束标记。',
    '删除最后一条经期时，也会清除其他日期的经期“是／否”状态；这些日期的感受与备注会保留。',
  ].join('\n\n');
  const cycles = services.get(cycleManagerKey);
  const ask = () => services.get(presenterKey).showDeleteConfirmDialog(message, '删除这次经期？');
  // If the account changes while the question is open, a yes does not count, so no period of
  // another account is touched.
  if (await confirmedForAccount(cycles, ask)) await cycles.deletePeriod(uuid);
}
