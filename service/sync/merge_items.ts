import { hashOf } from '../accounts/sessions.ts';
import { badForm, Refusal } from '../web/refusal.ts';
import { codes, type Kind } from './kinds.ts';
import { type PushItem, parseObject } from './push_item.ts';
import { linkOf, storedData } from './stored_data.ts';
import type { StoredRow } from './stored_row.ts';
import type { UserClocks } from './user_clocks.ts';

/** Rows of the user that pushed items may speak of. */
export interface Present {
  readonly byId: ReadonlyMap<number, StoredRow>;
  /** Rows with the name or the link of a new item. */
  readonly alike: readonly StoredRow[];
  /** The calendars that pushed events name, as far as they exist. */
  readonly calendars: ReadonlySet<string>;
}

/** What becomes of one item. */
export interface Outcome {
  readonly item: PushItem;
  /** The row as the service has it from now on. */
  readonly row: StoredRow;
  readonly isWritten: boolean;
  /** Whether the device has the same, so that it need not pull it. */
  readonly isAsSent: boolean;
  /** Whether the row is the record that another device has made of the same todo. */
  readonly isLinked: boolean;
}

const unchanged = { isWritten: false, isAsSent: false, isLinked: false };

/**
 * Finds the row that each item speaks of, and what it is to hold. `taken` are ids of rows that stand for other items.
 * Devices send again whatever they got no answer to.
 */
export function mergeItems(
  kind: Kind,
  items: readonly PushItem[],
  { byId, alike, calendars, taken }: Present & { readonly taken: Set<number> },
  clocks: UserClocks,
): readonly Outcome[] {
  function mergeKnown(item: PushItem): Outcome {
    const row = byId.get(item.id) ?? null;
    if (row && row.kind !== kind.code) throw new Refusal(badForm);
    if (!row) clocks.noteRowId(item.id);
    // A group is not brought back by somebody who puts the others in order and has not heard of its deletion.
    const isLate = kind.members !== null && Number(item.fields.base_revision) < (row?.update_time ?? 0);
    if (row?.is_delete && (item.isDeleted || isLate)) return { ...unchanged, item, row };
    return write(item, item.id, row, row?.created_hash ?? null);
  }

  function mergeNew(item: PushItem): Outcome {
    const hash = hashOf(item.data);
    const free = alike.filter(({ id }) => !taken.has(id)).sort((a, b) => a.is_delete - b.is_delete);
    const named = free.filter(row => row.client_id === item.clientId);
    const found = kind.isNumbered ? named.find(row => row.created_hash === hash) : named[0];
    // This is a repeat of what the device had made first, whatever the row holds by now. Where that first text is lost,
    // the name is enough.
    const isRepeat = found && !found.is_delete && (found.created_hash ?? hash) === hash;
    if (isRepeat) return { ...unchanged, item, row: found };
    const link = kind.code === codes.record ? linkOf(kind, item.fields) : null;
    const linked = free.find(row => link !== null && row.link === link && !row.is_delete);
    if (linked) return { ...unchanged, item, row: linked, isLinked: true };
    const outcome = write(item, found?.id ?? clocks.nextRowId(), found ?? null, hash);
    return found ? { ...outcome, isAsSent: false } : outcome;
  }

  function write(item: PushItem, id: number, row: StoredRow | null, created_hash: string | null): Outcome {
    const data = storedData(kind, item, row, calendars);
    // A row keeps the name that its device gave it first. Only categories of records are known by what they are called
    // now.
    const isRenamed = kind.code === codes.recordCategory && item.clientId !== '';
    const userData = item.isDeleted ? item.userData || null : item.userData;
    return {
      item,
      row: {
        id,
        kind: kind.code,
        client_id: row && !isRenamed ? row.client_id : item.clientId,
        user_data: userData ?? row?.user_data ?? '',
        data,
        is_delete: item.isDeleted ? 1 : 0,
        update_time: 0,
        created_hash,
        link: linkOf(kind, parseObject(data)),
      },
      isWritten: true,
      isAsSent: item.isDeleted || data === item.data,
      isLinked: false,
    };
  }

  return items.map(item => {
    const outcome = item.id > 0 ? mergeKnown(item) : mergeNew(item);
    taken.add(outcome.row.id);
    return outcome;
  });
}
