import type { ChangeEffects } from '../app_state/effects.ts';
import { SerialQueue } from '../base/async/serial_queue.ts';
import { SqlError } from '../platform/sqlite.ts';

/** The changes of one store: one after the other, and none before what is stored has been read. */
export class StoreQueue {
  private readonly jobs = new SerialQueue();
  private loaded = false;
  /** False also when a change broke off that may be stored all the same. What is in memory is shown until it is read again. */
  private isCurrent = false;

  constructor(
    private readonly label: string,
    private readonly read: () => Promise<void>,
    private readonly effects: Pick<ChangeEffects, 'saving' | 'writeFailed'>,
  ) {}

  get isLoaded(): boolean {
    return this.loaded;
  }

  load(): Promise<void> {
    return this.jobs.run(() => this.readStored());
  }

  /** For what only reads, but may conclude nothing from data that is missing. */
  whenLoaded(): Promise<void> {
    return this.jobs.run(() => this.ensureLoaded());
  }

  /** A change made while nothing could be read tries to read again, and fails with it. */
  run<T>(change: () => T | Promise<T>): Promise<T> {
    const done = this.jobs.run(async () => {
      try {
        await this.ensureLoaded();
        return await change();
      } catch (error) {
        if (error instanceof SqlError) {
          this.effects.writeFailed(this.label, error);
          if (error.kind === 'closed') this.readAgain();
        }
        throw error;
      }
    });
    this.effects.saving(done);
    return done;
  }

  finishWrites(): Promise<void> {
    return this.jobs.run(() => {});
  }

  /** Where that fails, the next change tries it. */
  private readAgain(): void {
    if (!this.isCurrent) return;
    this.isCurrent = false;
    this.whenLoaded().catch(error => console.error(`[${this.label}]`, error));
  }

  private async ensureLoaded(): Promise<void> {
    if (!this.isCurrent) await this.readStored();
  }

  private async readStored(): Promise<void> {
    this.isCurrent = false;
    await this.read();
    this.isCurrent = true;
    this.loaded = true;
  }
}
