import type { DataStore } from '../../app_state/data_store.ts';
import { ServiceKey } from '../../app_state/services.ts';
import { Debouncer } from '../../base/async/debouncer.ts';
import { ChangeNotifier } from '../../base/change/change_notifier.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { readStoredObject } from '../../base/text/stored_values.ts';
import type { Clock } from '../../base/time/clock.ts';
import type { Preferences } from '../../platform/preferences.ts';
import { readPreference } from '../../platform/read_preference.ts';

type Draft = JsonObject | null;

const preference = 'formDrafts';
/** How many drafts are kept. Those left longest ago make room. */
const mostDrafts = 20;

/** What is typed into forms and not saved yet. It outlives the form, the window and the app. */
export class FormDrafts implements DataStore {
  readonly label = 'FormDrafts';
  readonly contents = { [preference]: '草稿' };
  /** Notifies when an account has left this device or come back, and with it all that was typed in its name. */
  readonly replaced = new ChangeNotifier();
  private readonly unsaved = new Map<string, Draft>();
  private hasFailed = false;
  private readonly saveSoon: Debouncer;

  constructor(
    private readonly preferences: Preferences,
    readonly clock: Clock,
  ) {
    this.saveSoon = new Debouncer(clock, 300, () => this.save());
  }

  read(key: string): Draft {
    const unsaved = this.unsaved.get(key);
    if (unsaved !== undefined) return unsaved;
    const draft = this.stored[key];
    return isJsonObject(draft) ? draft : null;
  }

  /** Keeps a draft, at each change of its form. Null once nothing in that is worth keeping. */
  keep(key: string, draft: Draft): void {
    if (draft === null && this.read(key) === null) return;
    // The draft that has changed last comes last.
    this.unsaved.delete(key);
    this.unsaved.set(key, draft);
    // Saving is not put off by each key: somebody who types without a break has a draft too.
    if (!this.saveSoon.isWaiting) this.saveSoon.schedule();
  }

  /** All drafts as a text for `takeIn`. Null: there is none. */
  rest(): string | null {
    const drafts = Object.entries({ ...this.stored, ...Object.fromEntries(this.unsaved) }).filter(
      ([, draft]) => draft !== null,
    );
    return drafts.length > 0 ? JSON.stringify(Object.fromEntries(drafts)) : null;
  }

  /** Takes drafts in again when the account is back for which they were typed. */
  async takeIn(resting: string): Promise<void> {
    await this.preferences.write({
      [preference]: JSON.stringify({ ...JSON.parse(resting), ...this.stored }),
    });
    this.replaced.notify();
  }

  /** Deletes all drafts. Fails when they are still there. */
  async forgetAll(): Promise<void> {
    this.unsaved.clear();
    await this.preferences.write({ [preference]: null });
    this.replaced.notify();
  }

  /** Whether drafts would go with the window, since the disk does not take them. */
  get wouldBeLost(): boolean {
    return this.hasFailed && [...this.unsaved.values()].some(draft => draft !== null);
  }

  /** Nothing is read ahead: another window may have changed them by the time they are asked for. */
  async load(): Promise<void> {}

  async finishWrites(): Promise<void> {
    await this.saveSoon.flush().catch(error => console.error('[FormDrafts]', error));
  }

  private get stored(): JsonObject {
    return readPreference(this.preferences, preference, readStoredObject) ?? {};
  }

  private async save(): Promise<void> {
    const written = new Map(this.unsaved);
    const others = Object.entries(this.stored).filter(([key]) => !written.has(key));
    const drafts = [...others, ...written].filter(([, draft]) => draft !== null).slice(-mostDrafts);
    const text = drafts.length > 0 ? JSON.stringify(Object.fromEntries(drafts)) : null;
    // Where writing fails, the drafts stay in memory, and the next change tries again.
    try {
      await this.preferences.write({ [preference]: text });
      this.hasFailed = false;
    } catch (error) {
      this.hasFailed = true;
      throw error;
    }
    for (const [key, draft] of written) if (this.unsaved.get(key) === draft) this.unsaved.delete(key);
  }
}

export const formDraftsKey = new ServiceKey<FormDrafts>('formDrafts');
