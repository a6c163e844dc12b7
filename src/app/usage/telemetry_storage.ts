import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { DateTime } from '../../base/time/date_time.ts';
import type { AppFiles } from '../../platform/files.ts';

/** A batch that may have been sent. Its text stays as it was: the service knows a batch that comes again by its id. */
export interface FrozenBatch {
  readonly body: string;
  /** How many of the first events are in the batch. */
  readonly count: number;
  readonly at: number;
}

export interface TelemetryState {
  /** The events that the service does not have yet, the oldest first. */
  readonly events: readonly JsonObject[];
  readonly frozen: FrozenBatch | null;
  /** The day and the keys of what was reported on it, and is not reported again, also after a restart. */
  readonly dailyDate: string;
  readonly dailyKeys: readonly string[];
}

export const noTelemetry: TelemetryState = { events: [], frozen: null, dailyDate: '', dailyKeys: [] };

const folder = 'telemetry_v1';
const fileNames = ['events.0.json', 'events.1.json'];
export const mostEvents = 1_000;
export const mostInBatch = 50;

/** Stores the queue in two files in turn: when the newer one is damaged, the older one counts. */
export class TelemetryStorage {
  private revision = 0;

  constructor(private readonly files: Pick<AppFiles, 'read' | 'write' | 'rename'>) {}

  async readSnapshot(): Promise<TelemetryState> {
    const found = await Promise.all(
      fileNames.map(async name => ({ name, bytes: await this.files.read('support', `${folder}/${name}`) })),
    );
    let newest = { revision: 0, state: noTelemetry };
    for (const { name, bytes } of found) {
      if (!bytes) continue;
      try {
        const snapshot = decodeSnapshot(new TextDecoder().decode(bytes));
        if (snapshot.revision > newest.revision) newest = snapshot;
      } catch (error) {
        console.info(
          `[StatManager] ${name} is set aside: ${error instanceof Error ? error.name : 'unreadable'}`,
        );
        await this.files.rename('support', `${folder}/${name}`, `${folder}/${name}.damaged`);
      }
    }
    this.revision = newest.revision;
    return newest.state;
  }

  async writeSnapshot({ events, frozen, dailyDate, dailyKeys }: TelemetryState): Promise<void> {
    const revision = this.revision + 1;
    const state = {
      version: 2,
      events,
      frozen_body: frozen?.body ?? null,
      frozen_count: frozen?.count ?? 0,
      frozen_at: frozen && DateTime.fromInstant(frozen.at).toIso(),
      ...(dailyKeys.length > 0 && { daily_date: dailyDate, daily_keys: dailyKeys }),
    };
    const bytes = new TextEncoder().encode(JSON.stringify({ revision, state }));
    await this.files.write('support', `${folder}/${fileNames[revision % 2]}`, bytes);
    this.revision = revision;
  }
}

function decodeSnapshot(text: string): { readonly revision: number; readonly state: TelemetryState } {
  const json: unknown = JSON.parse(text);
  if (!isJsonObject(json) || !Number.isInteger(json.revision) || !isJsonObject(json.state)) {
    throw new TypeError('No telemetry snapshot');
  }
  return { revision: Number(json.revision), state: validateTelemetrySnapshot(json.state) };
}

function validateTelemetrySnapshot(state: JsonObject): TelemetryState {
  const { version, events, daily_date: dailyDate, daily_keys: dailyKeys } = state;
  if (version !== 2) throw new TypeError('Unsupported telemetry snapshot');
  if (!Array.isArray(events) || events.length > mostEvents || !events.every(isEvent)) {
    throw new TypeError('Invalid telemetry events');
  }
  const hasKeys = typeof dailyDate === 'string' && Array.isArray(dailyKeys);
  return {
    events,
    frozen: readFrozen(state, events.length),
    dailyDate: hasKeys ? dailyDate : '',
    dailyKeys: hasKeys ? dailyKeys.map(String) : [],
  };
}

function isEvent(value: unknown): value is JsonObject {
  return isJsonObject(value) && typeof value.event === 'string';
}

function readFrozen(
  { frozen_body: body, frozen_count: count, frozen_at: time }: JsonObject,
  eventCount: number,
): FrozenBatch | null {
  if (body === null && count === 0) return null;
  const at = DateTime.parse(String(time));
  if (typeof body !== 'string' || typeof count !== 'number' || !at) {
    throw new TypeError('Invalid frozen request');
  }
  const batch: unknown = JSON.parse(body);
  const isWhole =
    isJsonObject(batch) && batch.batch_id && Array.isArray(batch.events) && batch.events.length === count;
  if (!isWhole || count < 1 || count > Math.min(mostInBatch, eventCount)) {
    throw new TypeError('Invalid frozen batch identity');
  }
  return { body, count, at: at.instant };
}
