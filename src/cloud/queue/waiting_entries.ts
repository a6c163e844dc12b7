import { SerialQueue } from '../../base/async/serial_queue.ts';
import { StartOnce } from '../../base/async/start_once.ts';
import type { SyncedKind } from '../synced_kind.ts';
import type { SyncQueueDatabase } from './sync_queue_database.ts';
import { SyncQueueEntry } from './sync_queue_entry.ts';

/** What has to be sent when a change comes on top of what waits for the same record. Null: nothing. */
type Merge = (waiting: SyncQueueEntry | null, later: SyncQueueEntry) => SyncQueueEntry | null;

/** Few enough for the window to draw and answer between two writes. */
const entriesPerWrite = 300;

/** The changes that wait, one entry for each record: in memory at once, and soon in the file. */
export class WaitingEntries {
  private readonly entries = new Map<string, SyncQueueEntry>();
  /** All entries as a list, which is asked for many times between two changes. Null: it has to be made anew. */
  private listed: readonly SyncQueueEntry[] | null = null;
  /** Changes that came before the stored ones were read. Null since then. */
  private early: SyncQueueEntry[] | null = [];
  private readonly unsaved = new Set<string>();
  private readonly removedIds = new Set<number>();
  private readonly saves = new SerialQueue();
  private readonly reading = new StartOnce(() => this.readStored());

  constructor(
    private readonly database: SyncQueueDatabase,
    private readonly merge: Merge,
  ) {}

  get isLoaded(): boolean {
    return this.early === null;
  }

  get all(): readonly SyncQueueEntry[] {
    this.listed ??= [...this.entries.values()];
    return this.listed;
  }

  find(key: string): SyncQueueEntry | null {
    return this.entries.get(key) ?? null;
  }

  add(entry: SyncQueueEntry): void {
    if (this.early) {
      this.early.push(entry);
      return;
    }
    const waiting = this.find(entry.key);
    const merged = this.merge(waiting, entry);
    if (!merged) this.remove(entry.key);
    else if (merged !== waiting) this.put(merged);
  }

  /** Stores the entry in place of what waits for the same record. */
  put(entry: SyncQueueEntry): void {
    const { key } = entry;
    const replaced = this.find(key);
    this.listed = null;
    this.entries.set(key, entry.id > 0 ? entry : entry.copyWith({ id: this.database.newId() }));
    // As a rule a new record is changed again and again before anybody can send it, and its row stays the same.
    if (!replaced || !isSameRow(entry, replaced)) this.unsaved.add(key);
  }

  /** Notes what the server has of the record now, and under which id. Null: nothing. */
  noteVersion(kind: SyncedKind, key: string, remoteId: string, version: object | null): void {
    const waiting = this.find(key);
    if (!waiting) return;
    this.put(
      new SyncQueueEntry({
        ...waiting,
        operationType: waiting.isDeletion ? 'delete' : 'update',
        remoteId: remoteId || waiting.remoteId,
        firstCreate: null,
        sent: [],
        previous: version && JSON.stringify(kind.toPayload(version)),
      }),
    );
  }

  remove(key: string): void {
    const entry = this.find(key);
    if (!entry) return;
    this.listed = null;
    this.entries.delete(key);
    this.unsaved.delete(key);
    this.removedIds.add(entry.id);
  }

  load(): Promise<void> {
    return this.reading.run();
  }

  /** Resolves when all that was changed until now is stored. */
  save(): Promise<void> {
    return this.saves.run(async () => {
      await this.load();
      while (this.unsaved.size + this.removedIds.size > 0) await this.saveSome();
    });
  }

  private async readStored(): Promise<void> {
    const stored = await this.database.loadEntries();
    const early = this.early ?? [];
    this.early = null;
    this.listed = null;
    for (const entry of stored) {
      if (this.entries.has(entry.key)) {
        // Older files may hold several entries of one record.
        this.add(entry);
        this.removedIds.add(entry.id);
      } else this.entries.set(entry.key, entry);
    }
    for (const entry of early) this.add(entry);
  }

  private async saveSome(): Promise<void> {
    const keys = [...this.unsaved].slice(0, entriesPerWrite);
    const removedIds = [...this.removedIds];
    for (const key of keys) this.unsaved.delete(key);
    this.removedIds.clear();
    try {
      const rows = keys.flatMap(key => this.find(key) ?? []).map(entry => entry.toRow());
      await this.database.saveEntries(rows, removedIds);
    } catch (error) {
      for (const key of keys) if (this.entries.has(key)) this.unsaved.add(key);
      for (const id of removedIds) this.removedIds.add(id);
      throw error;
    }
  }
}

function isSameRow(entry: SyncQueueEntry, other: SyncQueueEntry): boolean {
  return JSON.stringify(entry.toRow()) === JSON.stringify(other.toRow());
}
