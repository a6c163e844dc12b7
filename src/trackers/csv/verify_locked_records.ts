import type { Services } from '../../app_state/services.ts';
import { identityProofKey } from '../../ui_common/identity/identity_proof.ts';
import { recordManagerKey } from '../data/record_manager.ts';
import type { TrackerRecord } from '../data/tracker_record.ts';

/** Asks for a proof before records of locked items leave the app, or come into it. */
export async function verifyLockedTrackerRecords(
  services: Services,
  records: readonly TrackerRecord[],
  verb: '导入' | '导出',
): Promise<boolean> {
  const trackers = services.get(recordManagerKey);
  if (!records.some(({ name }) => trackers.categoryByName(name).isLock)) return true;
  const proof = services.get(identityProofKey);
  return proof.authenticateToOpenNote(`${verb}包含锁定分类的追踪记录`, '验证追踪记录');
}
