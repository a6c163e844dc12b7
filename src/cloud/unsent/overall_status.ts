export type SyncStatusGlobal = 'allSynced' | 'syncing' | 'failed' | 'paused';

/** What becomes of a change that waits. A blocked one waits for something else, such as a calendar that goes first. */
export type ChangeState = 'sending' | 'due' | 'failed' | 'waiting' | 'blocked';

/** In the order in which they count. */
export interface SyncFacts {
  /** Sync is switched off on this device, or for all that there is. */
  readonly isPaused: boolean;
  /** Periods are synced by a run of their own. */
  readonly havePeriodsFailed: boolean;
  readonly arePeriodsBusy: boolean;
  readonly isSessionExpired: boolean;
  /** What waits could not be stored, or not all of it could be read. */
  readonly isQueueDamaged: boolean;
  /** The cloud is being read, or nobody knows yet what waits. */
  readonly isPulling: boolean;
  /** Something in the cloud could not be taken over. */
  readonly lacksRows: boolean;
  /** Outside calendars are being fetched. */
  readonly areAccountsBusy: boolean;
  /** Of all changes that are to be sent, as far as they are looked at. */
  readonly changes: Iterable<ChangeState>;
}

/** What the icon of the cloud tells. */
export function overallStatus(facts: SyncFacts): SyncStatusGlobal {
  if (facts.isPaused) return 'paused';
  if (facts.havePeriodsFailed) return 'failed';
  if (facts.arePeriodsBusy) return 'syncing';
  if (facts.isSessionExpired || facts.isQueueDamaged) return 'failed';
  if (facts.isPulling) return 'syncing';
  if (facts.lacksRows) return 'failed';
  if (facts.areAccountsBusy) return 'syncing';
  const states = new Set<ChangeState>();
  for (const state of facts.changes) {
    if (state === 'sending' || state === 'due') return 'syncing';
    states.add(state);
  }
  if (states.size === 0) return 'allSynced';
  return states.has('failed') && !states.has('waiting') ? 'failed' : 'syncing';
}
