import type { ChangeEffects } from '../app_state/effects.ts';
import { SerialQueue } from '../base/async/serial_queue.ts';
import { SqlError } from '../platform/sqlite.ts';

/** Runs the changes of one store one after the other, and none before what is stored has been read. */
export class StoreQueue {
  private readonly jobs = new SerialQueue();
  private loaded = false;
  /**
   * Whether memory has what is stored. Also false after a change that broke off and may be stored all the same; until
   * all is read again, pages show what is in memory.
   */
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

  /** Waits until all is read. For whoever only reads, but may conclude nothing from data that is missing. */
  whenLoaded(): Promise<void> {
    return this.jobs.run(() => this.ensureLoaded());
  }

  /** Runs a change in its turn. When the last attempt to read has failed it reads first, and fails if that does. */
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

  /** A failure is left to the next change, which tries again. */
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
