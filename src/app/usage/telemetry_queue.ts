/*
 * Holds a list of events that is written to storage at each change and sent in batches, the oldest
 * first. A batch is frozen in storage before it is sent and its events leave the list once it is
 * acknowledged, so a restart or a lost answer leads to the same text again. Reads and changes of
 * the state run one after another in a SerialQueue, while sending happens between them, so events
 * can be added during a slow request. After stop, the queue touches the files no more.
 */
import { SerialQueue } from '../../base/async/serial_queue.ts';
import { StartOnce } from '../../base/async/start_once.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import type { Clock } from '../../base/time/clock.ts';
import {
  mostEvents,
  mostInBatch,
  noTelemetry,
  type TelemetryState,
  type TelemetryStorage,
} from './telemetry_storage.ts';

/**
 * Dates are compared as text, so occurred_date needs a form that sorts by time, such as
 * 2025-06-18.
 */
export interface TelemetryEvent {
  readonly event: string;
  readonly params: Readonly<Record<string, string>> & { readonly occurred_date: string };
}

export interface QueuedEvent {
  readonly record: TelemetryEvent;
  /** The key of what is reported once a day, however often the app starts; null for all else. */
  readonly dedupeKey: string | null;
}

interface TelemetryNeeds {
  readonly storage: Pick<TelemetryStorage, 'readSnapshot' | 'writeSnapshot'>;
  readonly clock: Pick<Clock, 'instant'>;
  /** What a batch says of the device. */
  readonly identity: () => Promise<JsonObject>;
  /** Sends a batch. True once the service says that it has it. */
  readonly sender: (body: string) => Promise<boolean>;
}

const mostEventBytes = 16_384;
const mostBytes = 1_048_576;
const mostDailyKeys = 512;
/**
 * Has to stay well above mostEventBytes. If the first event did not fit beside the head,
 * prepareBatch would freeze a batch without events.
 */
const mostBatchBytes = 98_304;
const mostBatches = 20;
const longestWait = 30 * 86_400_000;
const firstPause = 30_000;
const mostFailures = 6;

/** Keeps events until the service has them. Nothing counts here before it is stored. */
export class TelemetryQueue {
  /**
   * What was last read or written. Tasks replace it through store and do not change it in place.
   */
  private state: TelemetryState = noTelemetry;
  private readonly tasks = new SerialQueue();
  private readonly loaded: StartOnce<void>;
  private flushInProgress: Promise<void> | null = null;
  private retryAt = Number.NEGATIVE_INFINITY;
  private failures = 0;
  private isStopped = false;

  constructor(private readonly needs: TelemetryNeeds) {
    this.loaded = new StartOnce(async () => {
      this.state = await needs.storage.readSnapshot();
    });
  }

  /** Stores events. The result has those for which there was no room. */
  enqueue<T extends QueuedEvent>(added: readonly T[]): Promise<readonly T[]> {
    // Works on copies, so a failed write leaves the queue as it was and the whole call rejects.
    return this.runLocked(async () => {
      const before = this.state;
      const events = [...before.events];
      let { dailyDate } = before;
      let dailyKeys = new Set(before.dailyKeys);
      let bytes = events.reduce((sum, event) => sum + sizeOf(event), 0);
      const refused: T[] = [];
      for (const event of added) {
        const { record, dedupeKey } = event;
        const date = record.params.occurred_date;
        // dailyDate is the latest day that had a key, not the day by the clock.
        const isOfToday = dedupeKey !== null && date === dailyDate;
        // A repeated event is skipped without being refused, so the caller does not give its place
        // in the daily cap back.
        if (isOfToday && dailyKeys.has(dedupeKey)) continue;
        const size = sizeOf(record);
        const isTooMuch = size > mostEventBytes || events.length >= mostEvents || bytes + size > mostBytes;
        if (isTooMuch || (isOfToday && dailyKeys.size >= mostDailyKeys)) {
          console.info('[StatManager] Telemetry queue limit reached; new event discarded');
          refused.push(event);
          continue;
        }
        events.push({ ...record });
        bytes += size;
        // An event from an earlier day is queued but leaves the keys alone. One from a later day
        // starts a new set: after keys for 2025-06-18, the first for 2025-06-19 drops them all.
        if (dedupeKey === null || date < dailyDate) continue;
        if (date > dailyDate) dailyKeys = new Set();
        dailyDate = date;
        dailyKeys.add(dedupeKey);
      }
      if (events.length > before.events.length) {
        await this.store({ ...before, events, dailyDate, dailyKeys: [...dailyKeys] });
      }
      return refused;
    });
  }

  /** Sends what is stored. Never fails: what has not arrived is sent again later. */
  flush(): Promise<void> {
    // Calls during a running flush share its promise, so two flushes cannot send the same batch
    // side by side.
    this.flushInProgress ??= this.sendBatches().finally(() => {
      this.flushInProgress = null;
    });
    return this.flushInProgress;
  }

  /** Ends the work with the files. Another window has them as soon as this one has finished writing. */
  stop(): Promise<void> {
    this.isStopped = true;
    // Goes past runLocked, which would throw by now. The empty task has its turn after the ones
    // before it, so its end means that no write is under way.
    return this.tasks.run(() => {});
  }

  private async sendBatches(): Promise<void> {
    const { clock, sender } = this.needs;
    if (clock.instant < this.retryAt) return;
    try {
      for (let batch = 0; batch < mostBatches; batch++) {
        const body = await this.runLocked(() => this.prepareBatch());
        if (body === null) return;
        if (!(await sender(body))) throw new Error('Telemetry batch not acknowledged');
        // Events added during the request stand behind those of the batch, so removing the first
        // ones still takes the right events.
        await this.runLocked(() => this.acknowledgeBatch());
        this.failures = 0;
      }
    } catch {
      if (this.isStopped) return;
      this.failures = Math.min(this.failures + 1, mostFailures);
      // The pause doubles from 30 s to 60 s, 120 s and so on; from the sixth failure in a row it
      // stays at 30 × 32 = 960 s.
      this.retryAt = clock.instant + firstPause * 2 ** (this.failures - 1);
      console.info(`[StatManager] Telemetry retained for retry; failures=${this.failures}`);
    }
  }

  /** The text of the next batch. It is stored before it is sent, so that it comes again as the same one. */
  private async prepareBatch(): Promise<string | null> {
    const { clock, identity } = this.needs;
    const { frozen } = this.state;
    if (frozen && clock.instant - frozen.at < longestWait) return frozen.body;
    if (frozen) {
      console.info('[StatManager] Telemetry unacknowledged batch expired after 30 days');
      // Removes the expired events as if they had arrived. Called directly, since this already
      // runs within the lock and a further locked task would wait for it to end.
      await this.acknowledgeBatch();
    }
    if (this.state.events.length === 0) return null;
    const batchId = `f${crypto.randomUUID()}`;
    const head = { ...(await identity()), batch_id: batchId };
    const events: JsonObject[] = [];
    let size = sizeOf({ ...head, events });
    for (const event of this.state.events.slice(0, mostInBatch)) {
      const sent = { ...event, params: { ...(event.params as object), client_batch_id: batchId } };
      // The 1 is for the comma between events. The size is counted before the event is added, so
      // the body stays within the limit.
      size += sizeOf(sent) + 1;
      if (size > mostBatchBytes) break;
      events.push(sent);
    }
    const body = JSON.stringify({ ...head, events });
    await this.store({ ...this.state, frozen: { body, count: events.length, at: clock.instant } });
    return body;
  }

  private async acknowledgeBatch(): Promise<void> {
    const { events, frozen } = this.state;
    // With 120 events and a count of 50, the last 70 remain.
    await this.store({ ...this.state, events: events.slice(frozen?.count), frozen: null });
    console.info(`[StatManager] Telemetry batch acknowledged: events=${frozen?.count}`);
  }

  private async store(state: TelemetryState): Promise<void> {
    // The file comes first: if writing fails, memory still agrees with what was stored before.
    await this.needs.storage.writeSnapshot(state);
    this.state = state;
  }

  private runLocked<T>(task: () => Promise<T>): Promise<T> {
    return this.tasks.run(async () => {
      // Looked at when the task has its turn, so tasks that were already waiting when stop was
      // called fail as well.
      if (this.isStopped) throw new Error('Another window has the queue');
      await this.loaded.run();
      return task();
    });
  }
}

function sizeOf(value: object): number {
  // UTF-8 bytes, not characters: 秘 has length 1 but counts as 3.
  return new TextEncoder().encode(JSON.stringify(value)).length;
}
