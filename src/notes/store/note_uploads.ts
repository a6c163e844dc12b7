import { Debouncer } from '../../base/async/debouncer.ts';
import type { Clock } from '../../base/time/clock.ts';
import type { Note } from './note.ts';
import type { NoteChange } from './note_edit.ts';

const pause = 3000;

/** Sends a note once the user pauses, not with each of the saves while it is written. */
export class NoteUploads {
  private readonly waiting = new Map<string, Debouncer>();

  constructor(
    private readonly clock: Clock,
    /** Gets the note as it was before all that is sent now. */
    private readonly upload: (previous: Note) => Promise<void>,
  ) {}

  follow(changes: readonly NoteChange[]): void {
    for (const { id, before, after, sync } of changes) {
      if (!after) this.cancel(id);
      else if (before && sync) this.schedule(before);
    }
  }

  async flush(): Promise<void> {
    await Promise.all([...this.waiting.values()].map(waiting => waiting.flush()));
  }

  private schedule(previous: Note): void {
    const { id } = previous;
    const waiting =
      this.waiting.get(id) ??
      new Debouncer(this.clock, pause, () => {
        this.waiting.delete(id);
        return this.upload(previous);
      });
    this.waiting.set(id, waiting);
    waiting.schedule();
  }

  private cancel(noteId: string): void {
    this.waiting.get(noteId)?.cancel();
    this.waiting.delete(noteId);
  }
}
