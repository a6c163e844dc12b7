import type { ChangeEffects } from '../../app_state/effects.ts';
import type { TodoLabel } from './todo_label.ts';

type LabelKind = 'todoList' | 'todoTag';

/** After they are stored, so a queue that fails is no failure of the change. */
export async function queueSaved(
  effects: ChangeEffects,
  kind: LabelKind,
  labels: readonly TodoLabel[],
): Promise<void> {
  if (labels.length === 0) return;
  const changes = labels.map(record => ({
    kind,
    operation: record.remoteId === '' ? ('create' as const) : ('update' as const),
    record,
  }));
  await effects.queue(changes).catch(error => console.error(`[${kind}]`, error));
}
