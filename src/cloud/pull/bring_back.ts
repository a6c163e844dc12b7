import type { JsonObject } from '../../base/text/json_object.ts';
import { sha256 } from '../../base/text/sha256.ts';
import { readList } from '../../base/text/stored_values.ts';
import type { CloudRun } from '../cloud_access.ts';
import { countBatchFit, type WireItem } from '../push/push_item.ts';
import type { UserManager } from '../session/user_manager.ts';
import { PullError } from './pull_error.ts';
import { postAboutKind } from './pull_request.ts';
import { joinEras, type Sight } from './seen_eras.ts';

const noRoom = -30;

/** What this device holds of a kind, and how much it had seen of the service. */
export interface HeldKind extends Sight {
  readonly dataType: number;
  /** By their ids, how new those rows are that this device has written beyond its cursor. */
  readonly written?: ReadonlyMap<string, number>;
  /**
   * As the service had them, by its ids. Null: nobody here can say what that was, or the queue will tell it what holds.
   */
  readonly items: ReadonlyMap<string, WireItem | null>;
  /**
   * Those of these rows that were deleted here since this device has seen them. The service has them beside the
   * `items`.
   */
  findDeleted(ids: readonly string[]): Promise<readonly string[]>;
  /** Another device has made the same record anew meanwhile: from now on the service knows it by that id. */
  takeId?(former: string, id: string): Promise<void>;
  /** Others have changed these since: what both have done is merged, and goes up like any other change. */
  merge(rows: readonly ChangedRow[]): Promise<void>;
}

export interface ChangedRow {
  readonly id: string;
  readonly clientId: string;
  /** What both began with, as JSON. Empty: it was deleted then. */
  readonly data: string;
  /** What the others have made of it, as JSON. Empty: they have deleted it. */
  readonly present: string;
}

/**
 * The service was put back to an earlier state, or has begun anew: it gets what it lacks, and hears again what was deleted.
 * What others have changed there since holds. Gives what this device has seen from now on. It may be cut off anywhere, and
 * done once more.
 */
export async function bringBack(
  users: UserManager,
  run: CloudRun,
  kinds: readonly HeldKind[],
): Promise<ReadonlyMap<number, Sight>> {
  const sights = new Map<number, Sight>();
  const deletions: (() => Promise<void>)[] = [];
  for (const kind of kinds) {
    const states = await Promise.all(
      [...kind.items].map(async ([id, item]) => [id, await stateOf(item)] as const),
    );
    const answer = await postAboutKind(users, run, 'compare', kind, {
      held: Object.fromEntries(states),
      written: writtenOf(kind),
    });
    const lacking = idsOf(answer.lacking_id_list).flatMap(id => kind.items.get(id) ?? []);
    await send(users, run, kind, lacking);
    const deleted = (await kind.findDeleted(idsOf(answer.deleted_id_list))).map(deletionOf);
    // Deletions come last, and those of what others belong to after all others: what lay there may have left it.
    deletions.unshift(() => send(users, run, kind, deleted));
    sights.set(kind.dataType, { cursor: kind.cursor, era: joinEras(kind, answer.era) });
  }
  for (const run of deletions) await run();
  return sights;
}

async function send(
  users: UserManager,
  run: CloudRun,
  kind: HeldKind,
  items: readonly WireItem[],
): Promise<void> {
  /** Null: the account has no room left. */
  const post = (data: readonly WireItem[], merging: 'begin' | 'done'): Promise<JsonObject | null> =>
    postAboutKind(users, run, 'return', kind, { data, written: writtenOf(kind), merging }).catch(error => {
      if (error instanceof PullError && error.code === noRoom) return null;
      throw error;
    });
  for (let rest = items; rest.length > 0; ) {
    const count = countBatchFit(rest);
    const sent = rest.slice(0, count);
    const answer = await post(sent, 'begin');
    if (!answer) {
      // It waits here then, like all else, and the user can make room.
      const rows = sent.map(({ id, client_id: clientId }) => ({
        id: `${id}`,
        clientId,
        data: '',
        present: '',
      }));
      await kind.merge(rows);
      rest = rest.slice(count);
      continue;
    }
    for (const [place, id] of idsOf(answer.synced_id_list).entries()) {
      const former = `${sent[place]?.id}`;
      if (id !== former) await kind.takeId?.(former, id);
    }
    const changed = new Map(readList(answer.changed_list)?.map(row => [Object(row).id, Object(row)]));
    const isKnown = ({ id }: WireItem) => typeof changed.get(id)?.data === 'string';
    const known = sent.filter(isKnown);
    if (known.length > 0) {
      const rows = known.map(({ id }) => changed.get(id));
      await kind.merge(
        rows.map(({ id, client_id: clientId, data, present }) => ({ id: `${id}`, clientId, data, present })),
      );
      // Only now that the merge is stored: what is here could be lost else.
      await post(known, 'done');
    }
    // Long texts come one after the other.
    rest = [...sent.filter(item => changed.has(item.id) && !isKnown(item)), ...rest.slice(count)];
  }
}

function writtenOf({ written = new Map() }: HeldKind): JsonObject {
  return Object.fromEntries(written);
}

/** What the service compares a record by. */
async function stateOf(item: WireItem | null): Promise<string> {
  if (!item) return '';
  return item.is_delete ? 'deleted' : sha256(item.data);
}

function deletionOf(id: string): WireItem {
  return { id: Number(id), client_id: '', is_delete: 1, data: '', user_data: '' };
}

function idsOf(list: unknown): readonly string[] {
  return Array.isArray(list) ? list.map(String) : [];
}
