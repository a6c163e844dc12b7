import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { readText } from '../../base/text/stored_values.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import type { Database, Databases, SqlRow } from '../../platform/sqlite.ts';
import { fileSchema } from '../../storage/table_schema.ts';
import { TransferSnapshot } from './transfer_snapshot.ts';

const schema = fileSchema({
  version: 1,
  tables: {
    event_transfers: {
      columns: { owner: 'TEXT NOT NULL', sourceId: 'TEXT NOT NULL', payload: 'TEXT NOT NULL' },
      primaryKey: 'owner, sourceId',
    },
  },
});

/** How far a move has come. Once the copy is ready, it goes on by itself; one of the app's own waits for the cloud. */
export type TransferPhase = 'prepared' | 'waiting_cloud' | 'target_ready' | 'source_deleted';

const phases: readonly TransferPhase[] = ['prepared', 'waiting_cloud', 'target_ready', 'source_deleted'];

/** Where an event comes from or goes: the calendar, and whose it is. */
export interface TransferPlace {
  readonly categoryId: string;
  readonly identity: string;
}

/** All that it takes to finish a move, whatever has happened to the app. */
export interface NotedTransfer {
  readonly owner: string;
  readonly sourceId: string;
  readonly from: TransferPlace;
  readonly to: TransferPlace;
  readonly phase: TransferPhase;
  /** The event with what the user has changed in its form. */
  readonly editor: CalendarEvent;
  /** The series and its changed days, as they were stored here. */
  readonly baseline: readonly CalendarEvent[];
  readonly source: TransferSnapshot;
  readonly copy: TransferSnapshot;
  /** What is known of the copy, which begins with its key. */
  readonly state: JsonObject;
}

/** The file event_transfers.db: each move that is not finished. */
export class TransferJournal {
  private readonly database: Database;

  constructor(databases: Pick<Databases, 'openWhenUsed'>) {
    this.database = databases.openWhenUsed('event_transfers.db', schema);
  }

  async read(owner: string, sourceId: string): Promise<NotedTransfer | null> {
    const sql = 'SELECT * FROM event_transfers WHERE owner = ? AND sourceId = ?';
    const [row] = await this.database.query(sql, [owner, sourceId]);
    return row ? readTransfer(row) : null;
  }

  async write(transfer: NotedTransfer): Promise<void> {
    const { owner, sourceId } = transfer;
    const sql = 'INSERT OR REPLACE INTO event_transfers (owner, sourceId, payload) VALUES (?, ?, ?)';
    await this.database.execute(sql, [owner, sourceId, JSON.stringify(payloadOf(transfer))]);
  }

  async remove(owner: string, sourceId: string): Promise<void> {
    const sql = 'DELETE FROM event_transfers WHERE owner = ? AND sourceId = ?';
    await this.database.execute(sql, [owner, sourceId]);
  }

  /** The noted moves of an owner. One that cannot be read stays as it is and holds up no other. */
  async listByOwner(owner: string): Promise<readonly NotedTransfer[]> {
    const rows = await this.database.query('SELECT * FROM event_transfers WHERE owner = ?', [owner]);
    return rows.flatMap(row => {
      try {
        return readTransfer(row);
      } catch (error) {
        console.error(`[TransferJournal] ${row.sourceId}: ${error instanceof Error ? error.name : error}`);
        return [];
      }
    });
  }
}

function payloadOf({ from, to, ...transfer }: NotedTransfer): JsonObject {
  return {
    version: 1,
    sourceId: transfer.sourceId,
    target: to.categoryId,
    owner: transfer.owner,
    sourceIdentity: from.identity,
    targetIdentity: to.identity,
    phase: transfer.phase,
    editor: transfer.editor.toDbMap(),
    baseline: transfer.baseline.map(event => event.toDbMap()),
    source: transfer.source.toJson(),
    copy: transfer.copy.toJson(),
    state: transfer.state,
  };
}

function readTransfer({ owner, sourceId, payload }: SqlRow): NotedTransfer {
  const json: unknown = JSON.parse(String(payload));
  if (!isJsonObject(json) || json.version !== 1) throw new TypeError('A noted move is incomplete');
  const { target, sourceIdentity, targetIdentity, state, baseline } = json;
  const phase = phases.find(one => one === json.phase);
  const events = Array.isArray(baseline) ? baseline.map(readEvent) : [];
  const [first] = events;
  if (!phase || !first || !isJsonObject(state)) throw new TypeError('A noted move is incomplete');
  return {
    owner: String(owner),
    sourceId: String(sourceId),
    from: { categoryId: first.categoryId, identity: readIdentity(sourceIdentity) },
    to: { categoryId: readText(target) ?? '', identity: readIdentity(targetIdentity) },
    phase,
    editor: readEvent(json.editor),
    baseline: events,
    source: TransferSnapshot.fromJson(json.source),
    copy: TransferSnapshot.fromJson(json.copy),
    state,
  };
}

/** Reads whose calendar it was. Earlier versions also named the mail address of the account, which the app forgets when it ends. */
function readIdentity(text: unknown): string {
  return (readText(text) ?? '').replace(/"email":(?:null|"[^"]*"),/, '');
}

function readEvent(json: unknown): CalendarEvent {
  if (!isJsonObject(json)) throw new TypeError('A noted move is incomplete');
  return CalendarEvent.fromJson(json);
}
