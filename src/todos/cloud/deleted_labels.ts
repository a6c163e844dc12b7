import type { TodoLabel } from '../store/todo_label.ts';

interface NamedLabel {
  readonly id: string;
  readonly remoteId?: string;
  readonly name?: string;
}

/** Of the lists, or of the tags, those that were deleted elsewhere. Todos may still name them, also such as come later. */
export class DeletedLabels {
  private readonly ids = new Set<string>();
  private readonly remoteIds = new Set<string>();
  private readonly names = new Set<string>();

  add({ id, remoteId = '', name = '' }: NamedLabel): void {
    for (const [known, value] of this.sets({ id, remoteId, name })) if (value !== '') known.add(value);
  }

  /** It is there, perhaps once more. */
  remove({ id, cloudId, remoteId, name }: Pick<TodoLabel, 'id' | 'cloudId' | 'remoteId' | 'name'>): void {
    for (const [known, value] of this.sets({ id, remoteId, name })) known.delete(value);
    this.ids.delete(cloudId);
  }

  /** Whether a todo names one of them. A name counts only where there is no id. */
  has({ id, remoteId = '', name = '' }: NamedLabel): boolean {
    if (remoteId !== '') return this.remoteIds.has(remoteId);
    const hasNoId = id === '' || id === `legacy:${name}`;
    return this.ids.has(id) || (hasNoId && this.names.has(name));
  }

  private sets({ id, remoteId = '', name = '' }: NamedLabel): readonly (readonly [Set<string>, string])[] {
    return [
      [this.ids, id],
      [this.remoteIds, remoteId],
      [this.names, name],
    ];
  }
}
