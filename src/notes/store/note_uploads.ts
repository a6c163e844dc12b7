import { Debouncer } from '../../base/async/debouncer.ts';
import type { Clock } from '../../base/time/clock.ts';

const pause = 3000;

/** Sends a note once the user pauses, not with each of the saves while it is written. */
export class NoteUploads {
  private readonly waiting = new Map<string, Debouncer>();

  constructor(
    private readonly clock: Clock,
    private readonly upload: (noteId: string) => Promise<void>,
  ) {}

  schedule(noteId: string): void {
    const waiting =
      this.waiting.get(noteId) ??
      new Debouncer(this.clock, pause, () => {
        this.waiting.delete(noteId);
        return this.upload(noteId);
      });
    this.waiting.set(noteId, waiting);
    waiting.schedule();
  }

  cancel(noteId: string): void {
    this.waiting.get(noteId)?.cancel();
    this.waiting.delete(noteId);
  }

  async flush(): Promise<void> {
    await Promise.all([...this.waiting.values()].map(waiting => waiting.flush()));
  }
}
