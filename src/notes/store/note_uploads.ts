import { Debouncer } from '../../base/async/debouncer.ts';
import type { Clock } from '../../base/time/clock.ts';
import type { Note } from './note.ts';
import type { NoteChange } from './note_edit.ts';

const pause = 3000;

interface Waiting {
  /** The note as it was before all that is sent next. */
  previous: Note;
  readonly timer: Debouncer;
}

/** Sends a note once the user pauses, not with each of the saves while it is written. */
export class NoteUploads {
  private readonly waiting = new Map<string, Waiting>();

  constructor(
    private readonly clock: Clock,
    private readonly upload: (previous: Note) => Promise<void>,
  ) {}

  follow(changes: readonly NoteChange[]): void {
    for (const { id, before, after, sync } of changes) {
      if (!after) this.cancel(id);
      else if (before && sync) this.schedule(before);
    }
  }

  /** Called when the cloud has this version. */
  noteSent(version: Note): void {
    const waiting = this.waiting.get(version.id);
    if (waiting) waiting.previous = version;
  }

  async flush(): Promise<void> {
    await Promise.all([...this.waiting.values()].map(({ timer }) => timer.flush()));
  }

  private schedule(previous: Note): void {
    const { id } = previous;
    const waiting = this.waiting.get(id) ?? { previous, timer: this.newTimer(id) };
    this.waiting.set(id, waiting);
    waiting.timer.schedule();
  }

  private newTimer(id: string): Debouncer {
    return new Debouncer(this.clock, pause, async () => {
      const waiting = this.waiting.get(id);
      this.waiting.delete(id);
      if (waiting) await this.upload(waiting.previous);
    });
  }

  private cancel(noteId: string): void {
    this.waiting.get(noteId)?.timer.cancel();
    this.waiting.delete(noteId);
  }
}
