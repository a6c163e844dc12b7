/*
 * Keeps a list of names in the preferences and holds no copy of it: each question reads the list
 * there, and a change writes it whole.
 */
import type { Preferences } from '../../platform/preferences.ts';

const namesKey = 'deleted_locked_trackers';

/** Remembers which items were locked when they were deleted: todos that are linked to them can bring them back. */
export class DeletedLocks {
  constructor(private readonly preferences: Preferences) {}

  has(name: string): boolean {
    return this.names.includes(name);
  }

  async noteDeleted(items: readonly { readonly name: string; readonly isLock: boolean }[]): Promise<void> {
    // Names deleted now are taken out before the locked ones are added, so none is listed twice
    // and an item deleted unlocked loses its old mark. With a and b listed, deleting a unlocked
    // and c locked leaves b and c.
    const others = this.names.filter(name => items.every(item => item.name !== name));
    const locked = items.filter(({ isLock }) => isLock).map(({ name }) => name);
    // Nothing was added and nothing taken out, so there is no need to write.
    if (locked.length === 0 && others.length === this.names.length) return;
    const names = [...others, ...locked];
    await this.preferences.write({ [namesKey]: names.length > 0 ? names : null });
  }

  async clear(): Promise<void> {
    if (this.names.length > 0) await this.preferences.write({ [namesKey]: null });
  }

  private get names(): readonly string[] {
    return this.preferences.getStrings(namesKey) ?? [];
  }
}
