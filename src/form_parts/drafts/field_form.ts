import type { Services } from '../../app_state/services.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { DraftForm, type DraftFormInput } from './draft_form.ts';

/** A form whose fields are plain values: to say what they are, and how they are stored, is enough. */
export abstract class FieldForm<Fields extends object> extends DraftForm {
  /** The values as they stand in the form. */
  fields: Fields;

  protected constructor(
    services: Services,
    input: DraftFormInput,
    /** The values with which the form was opened. */
    protected opened: Fields,
  ) {
    super(services, input);
    this.fields = opened;
  }

  change(changes: Partial<Fields>): void {
    this.fields = { ...this.fields, ...changes };
    this.changed();
  }

  /** The values that are no longer as they were; all of a new item. */
  protected get changes(): Partial<Fields> {
    const before = new Map(Object.entries(this.opened));
    const changed = Object.entries(this.fields).filter(
      ([name, value]) => this.isNew || formOf(value) !== formOf(before.get(name)),
    );
    return Object.fromEntries(changed.map(([name, value]) => [name, trimmed(value)])) as Partial<Fields>;
  }

  protected override get isWorthKeeping(): boolean {
    return this.isNew ? this.hasTitle : Object.keys(this.changes).length > 0;
  }

  protected override get draft(): JsonObject | null {
    return { ...this.changes };
  }

  protected override takeDraft(draft: JsonObject): void {
    const isKnown = ([name, value]: [string, unknown]) => typeof draft[name] === typeof value;
    const known = Object.entries(this.opened).filter(isKnown);
    this.fields = { ...this.opened, ...Object.fromEntries(known.map(([name]) => [name, draft[name]])) };
  }

  protected override showOpened(): void {
    this.fields = this.opened;
  }
}

/** Leaves out the blanks around a text, which say nothing. */
function trimmed(value: unknown): unknown {
  return typeof value === 'string' ? value.trim() : value;
}

function formOf(value: unknown): string {
  return JSON.stringify(trimmed(value));
}
