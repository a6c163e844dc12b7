import { RefusedChangeError } from '../../storage/refused_change_error.ts';
import type { CycleManager } from './cycle_manager.ts';

/** Asks the user. The answer holds only for the records that were open when they were asked. */
export async function confirmedForAccount(
  cycles: Pick<CycleManager, 'accountKey'>,
  ask: () => Promise<boolean>,
): Promise<boolean> {
  const { accountKey } = cycles;
  const isConfirmed = await ask();
  if (isConfirmed && cycles.accountKey !== accountKey) {
    throw new RefusedChangeError('账号已切换，请重新确认');
  }
  return isConfirmed;
}
