import { SkillError } from '../../ai_client/skill_error.ts';
import { FormatError } from '../../base/text/format_error.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import { SqlError } from '../../platform/sqlite.ts';
import { RefusedChangeError } from '../../storage/refused_change_error.ts';
import { failureReason } from '../../ui_common/feedback/stored_or_told.ts';
import type { ActionRequest } from '../conversation/action_request.ts';
import type { ChangedItem } from '../conversation/conversation_memory.ts';

export interface ChangedItems {
  /** The changed items, as they are stored now. */
  readonly changed: readonly AgendaItem[];
  readonly changes: readonly ChangedItem[];
  /** Why the other items stay as before, a reason for each. */
  readonly failures: readonly string[];
}

/**
 * Changes one item after the other. One that fails does not hold up the others, and 重试 changes no item a second time.
 */
export async function changeItems(
  { signal, memory, intent }: ActionRequest,
  items: readonly AgendaItem[],
  change: (item: AgendaItem) => Promise<AgendaItem>,
): Promise<ChangedItems> {
  const changes: ChangedItem[] = [];
  const errors: unknown[] = [];
  for (const item of items) {
    if (signal.aborted) break;
    try {
      changes.push({ before: item, after: await change(item) });
    } catch (error) {
      errors.push(error);
    }
  }
  memory.recordChanged(changes, intent.action);
  const [first] = errors;
  // When nothing was changed yet, the user can try again.
  if (changes.length === 0 && first instanceof SkillError) throw first;
  return { changed: changes.map(({ after }) => after), changes, failures: errors.map(reasonOf) };
}

/** Tells the user why an item was not changed. */
export function reasonOf(error: unknown): string {
  const isTold = [SkillError, FormatError, RefusedChangeError, SqlError].some(kind => error instanceof kind);
  if (isTold) return failureReason(error).replace(/。$/, '');
  // The message of an error may quote what was asked or answered, which no log may hold.
  if (error instanceof Error) console.error('[AssistantItems]', error.stack?.replace(error.message, ''));
  return '没有保存，请重试';
}
