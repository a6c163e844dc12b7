import { canonicalJson } from '../../base/text/canonical_json.ts';
import { isJsonObject } from '../../base/text/json_object.ts';
import type { Cancel } from '../../base/time/clock.ts';
import { type DeltaDocument, imageOf, sanitizeNoteDelta } from '../../richtext/delta/delta_document.ts';
import { deltaToPlainTextWithImagePlaceholder } from '../../richtext/delta/delta_text.ts';
import type { Note } from './note.ts';
import type { DraftPlace, NoteDrafts } from './note_drafts.ts';

/** Milliseconds until a draft is written: with the write itself, no more than a second of typing can be lost. */
const writeDelay = 800;

class UnreadableDraftError extends Error {
  override readonly name = 'UnreadableDraftError';

  constructor() {
    super('无法读取便签恢复草稿');
  }
}

export function draftOf(drafts: NoteDrafts, note: Note, accountId?: number): NoteDraftFile {
  return new NoteDraftFile(drafts.placeOf(note, accountId));
}

/** The draft of one note, for the editor that is open on it. */
export class NoteDraftFile {
  private typed: (() => DeltaDocument) | null = null;
  private cancelWrite: Cancel | null = null;
  /**
   * Whether the draft on the disk has been read. To ask again would take longer than a window has that is being closed.
   */
  isKnown = false;
  /** Whether the disk has not taken what was written last. */
  hasFailed = false;
  /**
   * The newest words of this editor. The disk may have older ones, where these were not written yet or could not be.
   */
  private latest: DeltaDocument | null = null;

  constructor(private readonly place: DraftPlace) {}

  /**
   * Reads the draft of a note that is opened. Gives what to show in place of the stored document, because an editor did
   * not come to store it; else null.
   */
  async recover(stored: DeltaDocument): Promise<DeltaDocument | null> {
    try {
      const draft = await this.read();
      if (!draft || !isSameDocument(draft, stored)) return draft;
      await this.discardIfSaved(stored);
    } catch (error) {
      console.error(`便签恢复草稿读取失败：${error}`);
      if (error instanceof UnreadableDraftError) {
        await this.place
          .inTurn(() => this.quarantine())
          .catch(failure => console.error(`便签异常草稿备份失败：${failure}`));
      }
    }
    return null;
  }

  /** The draft on the disk, or null. */
  read(): Promise<DeltaDocument | null> {
    return this.place.inTurn(() => this.readFile());
  }

  /** Called with every change. However long the user types on, what was typed a second ago is on the disk. */
  writeSoon(document: () => DeltaDocument): void {
    this.typed = document;
    this.cancelWrite ??= this.place.device.clock.after(writeDelay, () => {
      if (this.typed)
        this.write(this.typed()).catch(error => console.error(`便签恢复草稿写入失败：${error}`));
    });
  }

  /** Writes the draft. One on the disk that cannot be read is put aside, never overwritten. */
  write(document: DeltaDocument): Promise<void> {
    this.cancelWaiting();
    this.latest = document;
    return this.place.inTurn(async () => {
      if (!this.isKnown) {
        await this.readFile().catch(error => {
          if (!(error instanceof UnreadableDraftError)) throw error;
          return this.quarantine();
        });
      }
      const bytes = new TextEncoder().encode(JSON.stringify({ version: 1, delta: document }));
      try {
        await this.place.device.files.write('support', this.place.path, bytes);
        this.hasFailed = false;
      } catch (error) {
        this.hasFailed = true;
        throw error;
      }
    });
  }

  /** Removes the draft once the note holds this document. A draft of what was typed since stays. */
  async discardIfSaved(document: DeltaDocument): Promise<void> {
    if (this.typed && isSameDocument(this.typed(), document)) {
      this.cancelWaiting();
      this.latest = document;
    }
    await this.place.inTurn(async () => {
      const draft = this.latest ?? (await this.readFile());
      if (draft && isSameDocument(draft, document))
        await this.place.device.files.remove('support', this.place.path);
    });
  }

  /** Gives up writing what was typed last. */
  cancelWaiting(): void {
    this.cancelWrite?.();
    this.cancelWrite = null;
    this.typed = null;
  }

  private async readFile(): Promise<DeltaDocument | null> {
    const bytes = await this.place.device.files.read('support', this.place.path);
    const document = bytes && documentOf(new TextDecoder().decode(bytes));
    this.isKnown = true;
    return document;
  }

  private async quarantine(): Promise<void> {
    const aside = `${this.place.path}.unreadable.${this.place.device.clock.instant * 1000}`;
    await this.place.device.files.rename('support', this.place.path, aside);
    this.place.onDamaged();
  }
}

function documentOf(text: string): DeltaDocument {
  try {
    const json: unknown = JSON.parse(text);
    const delta = isJsonObject(json) && json.version === 1 ? json.delta : null;
    if (Array.isArray(delta) && isWhole(delta)) return sanitizeNoteDelta(delta);
  } catch {
    // The error is not logged, since it may quote the note.
  }
  throw new UnreadableDraftError();
}

/**
 * Whether all of a draft can be read. Otherwise the part that can be would be stored over the note, and the rest would
 * be lost.
 */
function isWhole(operations: readonly unknown[]): boolean {
  const inserts = operations.map(operation => (isJsonObject(operation) ? operation.insert : null));
  const last = inserts.at(-1);
  return (
    inserts.every(insert => typeof insert === 'string' || imageOf(insert) !== null) &&
    typeof last === 'string' &&
    last.endsWith('\n')
  );
}

/**
 * Whether two documents are the same. The order of attributes does not count: it changes on the way through the stored
 * form.
 */
export function isSameDocument(one: DeltaDocument, other: DeltaDocument): boolean {
  if (one === other) return true;
  const [text, otherText] = [one, other].map(deltaToPlainTextWithImagePlaceholder);
  // Asked with each key; the text alone tells most documents apart.
  return text === otherText && storedForm(one) === storedForm(other);
}

function storedForm(document: DeltaDocument): string {
  return canonicalJson(sanitizeNoteDelta(document));
}
