import { SerialQueue } from '../../base/async/serial_queue.ts';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import type { Device } from '../../platform/device.ts';
import { noteHtmlToDelta } from '../../richtext/delta/html_to_delta.ts';
import type { Note } from './note.ts';
import { NoteDraftFile } from './note_draft_file.ts';

const folder = 'note_drafts';

/**
 * What is being written in open notes, so that it outlasts a crash or a failed save. A draft is offered when its note is
 * opened again, and goes once the note holds it.
 */
export class NoteDrafts {
  /** The notes whose draft could not be read and was put aside. */
  readonly damaged = new ValueNotifier<readonly Note[]>([]);

  private readonly jobs = new SerialQueue();
  private readonly deletedNotes = new Set<string>();

  constructor(private readonly device: Pick<Device, 'files' | 'clock'>) {}

  /** Drafts belong to an account; 0 while nobody is signed in. */
  forNote(note: Note, accountId = 0): NoteDraftFile {
    const path = `${folder}/${draftName(note, accountId)}`;
    const inTurn = <T>(job: () => Promise<T>) =>
      this.jobs.run(() => {
        if (this.deletedNotes.has(note.id)) throw new Error('便签已被删除');
        return job();
      });
    return new NoteDraftFile(this.device, path, inTurn, () => {
      this.damaged.value = [...this.damaged.value, note];
    });
  }

  /** The sign-out keeps these notes. */
  async noteIdsWithDrafts(accountId: number): Promise<ReadonlySet<string>> {
    const names = await this.list();
    const ofAccount = names.filter(name => name.startsWith(`${accountId}_`) && isDraft(name));
    return new Set(ofAccount.map(noteIdOf));
  }

  /** Before a sign-out: drafts that the notes hold already would keep these notes on the device. */
  async cleanUp(notes: readonly Note[], accountId: number): Promise<void> {
    const names = new Set(await this.list());
    for (const note of notes) {
      if (!names.has(draftName(note, accountId))) continue;
      try {
        await this.forNote(note, accountId).discardIfSaved(noteHtmlToDelta(note.content));
      } catch (error) {
        console.error(`保留未能确认已保存的便签恢复副本：${error}`);
      }
    }
  }

  /** For good: an editor that is still open on one of these notes writes no draft any more. */
  removeOf(noteIds: readonly string[]): Promise<void> {
    for (const id of noteIds) this.deletedNotes.add(id);
    return this.jobs.run(async () => {
      // Those that were put aside stay: a new note may have had all its words in one, and goes because it seems empty.
      const names = (await this.list()).filter(isDraft);
      for (const name of names.filter(name => noteIds.includes(noteIdOf(name)))) {
        await this.device.files.remove('support', `${folder}/${name}`);
      }
    });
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
