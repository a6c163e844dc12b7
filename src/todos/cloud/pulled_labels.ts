import type { Changes } from '../../base/record/record_fields.ts';
import type { PulledEdit } from '../../cloud/cloud_kind.ts';
import { inStep, type SyncFields } from '../../events/model/sync_record.ts';
import type { PlainEdit } from '../../storage/item_edit.ts';
import type { TodoLabel } from '../store/todo_label.ts';

interface Copied<Label> {
  copyWith(changes: Changes<SyncFields & Pick<TodoLabel, 'id' | 'cloudId'>>): Label;
}

interface LabelChange<Label> {
  readonly stored: readonly Label[];
  readonly edit: PlainEdit<Label>;
  keyOf(label: Label): string;
  /** Whether the data means a list or tag that was made here, though it has another id. */
  isNamesake?(label: Label, data: unknown): boolean;
}

/** Changes of lists or tags that the cloud brings, on top of what is stored. */
export class PulledLabels<Label extends TodoLabel & Copied<Label>> implements PulledEdit<Label> {
  /** Lists or tags that are to be deleted once their todos have left them. */
  readonly removed = new Set<Label>();
  private labels: readonly Label[];

  constructor(private readonly needs: LabelChange<Label>) {
    this.labels = needs.stored;
  }

  find({ id, clientId, data, isDeleted }: Parameters<PulledEdit['find']>[0]): Label | null {
    const unnamed = this.labels.filter(({ remoteId }) => remoteId.trim() === '');
    return (
      this.labels.find(({ remoteId }) => remoteId.trim() === id) ??
      unnamed.find(label => label.id === clientId || label.cloudIdOrId() === clientId) ??
      // A deletion never means a new list or tag that only has the same name.
      unnamed.find(label => !isDeleted && this.needs.isNamesake?.(label, data)) ??
      null
    );
  }

  put(label: Label, present: Label | null, isUnsent: boolean): void {
    const { edit, keyOf } = this.needs;
    const isTaken = !present && this.labels.some(({ id }) => id === label.id);
    const id = isTaken ? crypto.randomUUID() : label.id;
    const marked = label.copyWith({
      id,
      cloudId: label.cloudId === id ? '' : label.cloudId,
      ...(isUnsent ? { syncStatus: 'pending' } : inStep),
    });
    this.labels = [...this.labels.filter(other => other !== present), marked];
    edit.put(keyOf(marked), marked, { sync: false });
  }

  remove(_: unknown, present: Label | null): void {
    if (!present) return;
    this.labels = this.labels.filter(label => label !== present);
    this.removed.add(present);
  }
}
