import { SerialQueue } from '../../base/async/serial_queue.ts';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import type { Device } from '../../platform/device.ts';
import type { Note } from './note.ts';

const folder = 'note_drafts';

/** Where the draft of a note lies. */
export interface DraftPlace {
  readonly device: Pick<Device, 'files' | 'clock'>;
  readonly path: string;
  /** Runs one file operation after the other. Refuses when the note is deleted. */
  inTurn<T>(job: () => Promise<T>): Promise<T>;
  onDamaged(): void;
}

/**
 * What is being written in open notes, so that it outlasts a crash or a failed save. A draft is offered when its note is
 * opened again, and goes once the note holds it.
 */
export class NoteDrafts {
  /** Notes whose draft could not be read and was put aside. */
  readonly damaged = new ValueNotifier<readonly Note[]>([]);

  private readonly jobs = new SerialQueue();
  private readonly deletedNotes = new Set<string>();

  constructor(private readonly device: Pick<Device, 'files' | 'clock'>) {}

  /** The place of a note's draft. Drafts belong to an account; 0 while nobody is signed in. */
  placeOf(note: Note, accountId = 0): DraftPlace {
    return {
      device: this.device,
      path: `${folder}/${draftName(note, accountId)}`,
      inTurn: job =>
        this.jobs.run(() => {
          if (this.deletedNotes.has(note.id)) throw new Error('便签已被删除');
          return job();
        }),
      onDamaged: () => {
        this.damaged.value = [...this.damaged.value, note];
      },
    };
  }

  /** The notes that have a draft. A sign-out keeps them. */
  async noteIdsWithDrafts(accountId: number): Promise<ReadonlySet<string>> {
    const names = await this.list();
    const ofAccount = names.filter(name => name.startsWith(`${accountId}_`) && isDraft(name));
    return new Set(ofAccount.map(noteIdOf));
  }

  /**
   * Removes the drafts of deleted notes for good: an editor that is still open on one of them writes no draft any more.
   */
  removeOf(noteIds: readonly string[]): Promise<void> {
    for (const id of noteIds) this.deletedNotes.add(id);
    return this.jobs.run(async () => {
      // Drafts that were put aside stay: a new note may have had all its words in one, and goes because it seems empty.
      const names = (await this.list()).filter(isDraft);
      for (const name of names.filter(name => noteIds.includes(noteIdOf(name)))) {
        await this.device.files.remove('support', `${folder}/${name}`);
      }
    });
  }

  /** The drafts of an account that leaves with its notes, for `takeIn`. Null when there are none. */
  async rest(): Promise<string | null> {
    const drafts: Record<string, string> = {};
    for (const name of (await this.list()).filter(isDraft)) {
      const bytes = await this.device.files.read('support', `${folder}/${name}`);
      if (bytes) drafts[name] = new TextDecoder().decode(bytes);
    }
    return Object.keys(drafts).length > 0 ? JSON.stringify(drafts) : null;
  }

  async takeIn(resting: string): Promise<void> {
    for (const [name, text] of Object.entries<string>(JSON.parse(resting))) {
      await this.device.files.write('support', `${folder}/${name}`, new TextEncoder().encode(text));
    }
  }

  /** Allows drafts again for notes that have come back under their former ids. */
  expectAgain(notes: readonly Note[]): void {
    for (const { id } of notes) this.deletedNotes.delete(id);
  }

  private list(): Promise<readonly string[]> {
    return this.device.files.list('support', folder);
  }
}

function draftName({ id, createdAt }: Note, accountId: number): string {
  return `${accountId}_${id}_${createdAt.instant}.json`;
}

function isDraft(name: string): boolean {
  return name.endsWith('.json');
}

function noteIdOf(name: string): string {
  return name.split('_')[1] ?? '';
}
