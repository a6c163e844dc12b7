import { syncDataTypeCodes } from '../../app_state/enumerations.ts';
import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import { isCloudSyncEnabledForDataType } from '../sync_scopes.ts';
import type { Destination, SyncedKind } from '../synced_kind.ts';
import { type AnySender, type LineNeeds, ServerLine } from './server_line.ts';
import { type SyncQueueEntry, untried } from './sync_queue_entry.ts';

interface LoopNeeds extends Omit<LineNeeds, 'underWay'> {
  readonly settings: Pick<AppSettings, 'enableCloudSync' | 'isSyncScopeEnabled'>;
}

/** Sends what waits, to each server in a line of its own: one that says nothing holds up no other. */
export class QueueLoop {
  private readonly lines = new Map<Destination, ServerLine>();
  private readonly underWay = new Map<string, object | null>();
  private isStopped = false;

  constructor(private readonly needs: LoopNeeds) {}

  addSender(destination: Destination, sender: AnySender): void {
    const isMeant = (entry: SyncQueueEntry) =>
      this.destinationOf(entry) === destination && !this.isPaused(entry);
    const { underWay } = this;
    const lookAgain = () => this.process();
    const line = new ServerLine({ ...this.needs, underWay, destination, sender, isMeant, lookAgain });
    this.lines.set(destination, line);
  }

  /** Whether the record is on its way: its server may answer at any moment. */
  isSending(key: string): boolean {
    return this.underWay.has(key);
  }

  /** Whether this very version is on its way; null for the deletion. */
  isSendingVersion(key: string, record: object | null): boolean {
    return this.isSending(key) && this.underWay.get(key) === record;
  }

  /** Resolves when nothing is on its way to this server any more, and what was answered is stored. */
  async whenQuiet(destination: Destination): Promise<void> {
    await this.lines.get(destination)?.whenQuiet();
  }

  /** Looks for what can go now. */
  process(): void {
    // Else all would be looked through for nothing: thousands may wait where nobody is signed in.
    if (this.isStopped || ![...this.lines.values()].some(({ isReady }) => isReady)) return;
    const waited = new Set<Destination>();
    for (const entry of this.needs.entries.all) {
      const destination = this.destinationOf(entry);
      if (destination) waited.add(destination);
      else if (destination === null) this.needs.entries.remove(entry.key);
    }
    for (const destination of waited) this.lines.get(destination)?.process();
  }

  /** Resolves when what is on its way has been answered. */
  async stop(): Promise<void> {
    this.isStopped = true;
    await Promise.all([...this.lines.values()].map(line => line.stop()));
  }

  /** Tries at once what waits for its next try: the reason may be gone, as with a network that is back. */
  retryDelayedTasks(): void {
    const { entries } = this.needs;
    const isFree = this.endRests();
    for (const entry of entries.all) {
      if (entry.nextRetryTime && isFree(entry)) entries.put(entry.copyWith({ nextRetryTime: null }));
    }
    this.process();
  }

  /** Tries at once what has failed, also what would not be tried again. Gives how many there are. */
  retryFailedTasks(isMeant: (entry: SyncQueueEntry) => boolean = () => true): number {
    const { entries } = this.needs;
    const isFree = this.endRests();
    const failed = entries.all.filter(
      entry =>
        isMeant(entry) &&
        (entry.retryCount > 0 || entry.errorMessage !== null) &&
        !this.isPaused(entry) &&
        isFree(entry),
    );
    for (const entry of failed) if (!this.isSending(entry.key)) entries.put(entry.copyWith(untried));
    console.info(`[Queue] 重置失败任务: ${failed.length}`);
    this.process();
    return failed.length;
  }

  /** Ends the pauses after failures. The result tells whether the server of an entry may be asked again. */
  private endRests(): (entry: SyncQueueEntry) => boolean {
    const resting = new Set(
      [...this.lines].flatMap(([destination, line]) => (line.endRest() ? [] : destination)),
    );
    return entry => !resting.has(this.destinationOf(entry) ?? 'local');
  }

  /**
   * Whether nobody sends the change, now or soon: its kind is switched off, or this version has no sender for its
   * server.
   */
  isPaused(entry: SyncQueueEntry): boolean {
    const destination = this.destinationOf(entry) ?? null;
    if (destination !== 'cloud') return destination === null || !this.lines.has(destination);
    return !isCloudSyncEnabledForDataType(this.needs.settings, syncDataTypeCodes[entry.entityType]);
  }

  /** Whether the sender for this calendar notes what it sends, and needs to know exactly what its server had before. */
  keepsSent(kind: SyncedKind, categoryId: string): boolean {
    const destination = destinationOf(kind, categoryId);
    return destination ? this.lines.get(destination)?.keepsSent === true : false;
  }

  countDue(destination: Destination): number {
    const line = this.lines.get(destination);
    return line ? this.needs.entries.all.filter(entry => line.isDue(entry)).length : 0;
  }

  isDue(entry: SyncQueueEntry): boolean {
    const destination = this.destinationOf(entry);
    return destination ? this.lines.get(destination)?.isDue(entry) === true : false;
  }

  /** Whose server has to hear of the change. Null: nobody any more. Undefined: that is not known yet. */
  private destinationOf({ entityType, categoryId }: SyncQueueEntry): Destination | null | undefined {
    const kind = this.needs.kinds.get(entityType);
    return kind?.isLoaded ? destinationOf(kind, categoryId) : undefined;
  }
}

/** Whose server has to hear of changes in this calendar. Null: nobody any more. */
export function destinationOf(kind: SyncedKind, categoryId = ''): Destination | null {
  return kind.destinationOf ? kind.destinationOf(categoryId) : 'cloud';
}
