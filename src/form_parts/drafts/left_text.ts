import { RevisionCounter } from '../../base/change/change_notifier.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { shortened } from '../../base/text/shortened.ts';
import { readDate, textForm } from '../../base/text/stored_values.ts';
import type { FormDrafts } from './form_drafts.ts';

/** What a form holds that is not saved, or several of which the user chooses one. */
export interface Unsaved {
  /** The text by which the user knows it again. */
  readonly text: string;
  /** What each form holds, by its kind. The one in sight comes last. */
  readonly forms: JsonObject;
}

interface Place {
  /** What the place holds now. Null: nothing that is worth keeping, or that may lie about. */
  readonly unsaved: Unsaved | null;
  /** Whether the place can show a draft, by the kind of the form that was in sight. */
  canTake(kind: string, draft: unknown): boolean;
  /** Shows what was left, in place of what the forms hold. */
  take(forms: JsonObject): void;
}

/** The kinds of new items. They have one place: what was left last is offered, whatever it is. */
const newItemKinds = ['event', 'todo', 'birthday', 'anniversary', 'countdown', 'newRecord'];
/**
 * Days for which a text is offered. Whoever has left a new item for longer has done without it. What was written into a
 * stored one is work.
 */
const mostDays = { ofNew: 1, ofStored: 31 };

/** What was typed and never saved: the next form of its place offers it. */
export class LeftText {
  /** Rises when something else is offered. */
  readonly revision = new RevisionCounter();
  private readonly key: string;
  private readonly isOfNew: boolean;
  private former: Unsaved | null;
  /** Whether the offered text was there before this form was opened. */
  private isEarlier = true;

  constructor(
    private readonly drafts: FormDrafts,
    private readonly place: Place,
    { kind, id }: { readonly kind: string; readonly id?: string | number | undefined },
  ) {
    this.isOfNew = id === undefined && newItemKinds.includes(kind);
    const key = this.isOfNew ? 'new' : id === undefined ? kind : `${kind}:${id}`;
    // Earlier versions had a place for each kind of new item.
    const older = this.isOfNew && !drafts.read(key) && newItemKinds.find(each => drafts.read(each));
    this.key = older || key;
    this.former = this.read();
  }

  /** The text that is offered, to go on with. Null: there is none that this place can take. */
  get offered(): string | null {
    const [kind = '', draft] = Object.entries(this.former?.forms ?? {}).at(-1) ?? [];
    return this.former && this.place.canTake(kind, draft) ? shortened(this.former.text, 60) : null;
  }

  /** Keeps what the place holds. Called at each change. */
  keep(unsaved = this.place.unsaved): void {
    const left = unsaved ?? this.former;
    this.drafts.keep(this.key, left && { at: this.drafts.clock.now.toIso(), ...left });
  }

  /** Called when something of this kind was saved: most likely what was left, typed anew. */
  saved(kind: string): void {
    if (this.isOfNew && this.isEarlier && Object.keys(this.former?.forms ?? {}).at(-1) === kind)
      this.former = null;
    this.keep();
  }

  /** Brings back what was left. What was typed here since is offered in its place. */
  goOn(): void {
    const { former, place } = this;
    if (!former) return;
    this.offer(place.unsaved);
    place.take(former.forms);
  }

  offer(left: Unsaved | null): void {
    this.former = left;
    this.isEarlier = false;
    this.keep();
    this.revision.increment();
  }

  private read(): Unsaved | null {
    const stored = this.drafts.read(this.key);
    const { now } = this.drafts.clock;
    const at = readDate(stored?.at) ?? now;
    if (!stored || now.daysSince(at) > (this.isOfNew ? mostDays.ofNew : mostDays.ofStored)) return null;
    const { text, forms } = stored;
    const [kind = ''] = this.key.split(':');
    const left = { at: at.toIso(), text: textForm(text) ?? '' };
    // Earlier versions kept one form in each place.
    return { ...left, forms: isJsonObject(forms) ? forms : { [kind]: stored } };
  }
}
