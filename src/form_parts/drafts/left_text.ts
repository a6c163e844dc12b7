import { RevisionCounter } from '../../base/change/change_notifier.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { shortened } from '../../base/text/shortened.ts';
import { readDate, textForm } from '../../base/text/stored_values.ts';
import type { FormDrafts } from './form_drafts.ts';

/** What forms hold that is not saved. */
export interface FormsLeft {
  /** By which the user knows it again. */
  readonly text: string;
  /** The kind of the form that was in sight. */
  readonly shown: string;
  /** What each form holds, by its kind. */
  readonly forms: JsonObject;
  /** When it was typed. */
  readonly at?: string;
}

/** One form, or several of which the user chooses one. */
export interface FormsOfPlace {
  /** Null: nothing that is worth keeping, or that may lie about. */
  readonly unsaved: FormsLeft | null;
  canTake(left: FormsLeft): boolean;
  /** In place of what they hold. */
  take(left: FormsLeft): void;
}

/** They have one place: what was left last is offered, whatever it is. */
const newItemKinds: readonly string[] = [
  'event',
  'todo',
  'birthday',
  'anniversary',
  'countdown',
  'newRecord',
];
const newItems = 'new';
const mostDays = 31;

/**
 * What was typed into a form and never saved. It outlives the form, the window and the app. The next form of its place only
 * offers it, and while something else is typed there and saved, it stays.
 */
export class LeftText {
  /** Rises when something else is offered. */
  readonly revision = new RevisionCounter();
  private readonly key: string;
  private former: FormsLeft | null = null;

  constructor(
    private readonly drafts: FormDrafts,
    private readonly forms: FormsOfPlace,
    { kind, id }: { readonly kind: string; readonly id?: string | number | undefined },
  ) {
    const isNewItem = id === undefined && newItemKinds.includes(kind);
    this.key = isNewItem ? newItems : formKey(kind, id);
    // Earlier versions kept one for each kind of new item.
    const keys = isNewItem ? [newItems, ...newItemKinds] : [this.key];
    const key = keys.find(other => drafts.read(other)) ?? this.key;
    this.former = this.read(key, key === this.key ? kind : key);
    if (key === this.key) return;
    drafts.keep(key, null);
    this.keep(null);
  }

  /** Null: there is none that these forms can take. */
  get offered(): string | null {
    return this.former && this.forms.canTake(this.former) ? this.former.text : null;
  }

  /** At each change. */
  keep(unsaved = this.forms.unsaved): void {
    const { drafts, former } = this;
    drafts.keep(this.key, unsaved ? { ...this.dated(unsaved), former } : former && { ...former });
  }

  /** Brings it back. What was typed here since is offered in its place. */
  goOn(): void {
    const { former, forms } = this;
    if (!former) return;
    this.offer(forms.unsaved);
    forms.take(former);
  }

  offer(left: FormsLeft | null): void {
    this.former = left && this.dated(left);
    this.keep();
    this.revision.increment();
  }

  private dated(left: FormsLeft): FormsLeft {
    return { ...left, text: shortened(left.text, 60), at: this.drafts.clock.now.toIso() };
  }

  private read(key: string, kind: string): FormsLeft | null {
    const stored = this.drafts.read(key);
    const { now } = this.drafts.clock;
    if (!stored || now.daysSince(readDate(stored.at) ?? now) > mostDays) return null;
    const { text, shown, forms, at } = stored;
    return {
      text: textForm(text) ?? '',
      shown: textForm(shown) ?? kind,
      // Earlier versions kept one form in each place.
      forms: isJsonObject(forms) ? forms : { [kind]: stored },
      at: textForm(at) ?? now.toIso(),
    };
  }
}

function formKey(kind: string, id?: string | number): string {
  return id === undefined ? kind : `${kind}:${id}`;
}
