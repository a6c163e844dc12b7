export type SyncStatusGlobal = 'allSynced' | 'syncing' | 'failed' | 'paused';

/** What becomes of a change that waits. A blocked one waits for something else, such as a calendar that goes first. */
export type ChangeState = 'sending' | 'due' | 'failed' | 'waiting' | 'blocked';

/** What decides on the status, in the order in which it counts. */
export interface SyncFacts {
  /** Whether the sync is switched off on this device, or all of its parts are. */
  readonly isPaused: boolean;
  /** Periods are synced by a run of their own. */
  readonly havePeriodsFailed: boolean;
  readonly arePeriodsBusy: boolean;
  readonly isSessionExpired: boolean;
  /** Whether what waits could not be stored, or not all of it could be read. */
  readonly isQueueDamaged: boolean;
  /** Whether the cloud is being read, or nobody knows yet what waits. */
  readonly isPulling: boolean;
  /** Whether something in the cloud could not be taken over. */
  readonly lacksRows: boolean;
  /** Outside calendars are being fetched. */
  readonly areAccountsBusy: boolean;
  /**
   * The states of all changes that are to be sent. They are worked out one by one, and only as far as they are needed.
   */
  readonly changes: Iterable<ChangeState>;
}

/** The state of the sync that the icon of the cloud shows. */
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
