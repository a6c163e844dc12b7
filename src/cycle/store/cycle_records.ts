import { canonicalJson } from '../../base/text/canonical_json.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { CycleDayRecord } from '../rules/cycle_day_record.ts';
import { CycleEntity, type CycleRecord } from '../rules/cycle_entity.ts';
import { CyclePeriod } from '../rules/cycle_period.ts';
import { CycleSettings } from '../rules/cycle_settings.ts';
import { CycleEntityRow } from './cycle_entity_row.ts';

/** Marks settings whose reminder was changed on this device, until the cloud has them. */
const ruleEdit = 'reminder_rule_edit';

/** All records as they are stored at one moment. */
export class CycleRecords {
  /** All periods, the newest first. */
  readonly periods: readonly CyclePeriod[];
  readonly dayRecords: readonly CycleDayRecord[];
  readonly settings: CycleSettings;
  private readonly days = new Map<number, CycleDayRecord>();
  private readonly rows: ReadonlyMap<string, CycleEntityRow>;

  /** Of two rows with the same key, the later one counts. */
  constructor(rows: Iterable<CycleEntityRow> = []) {
    this.rows = new Map(Array.from(rows, row => [row.entityKey, row]));
    const periods: CyclePeriod[] = [];
    let settings = new CycleSettings();
    for (const { record } of this.rows.values()) {
      if (record instanceof CyclePeriod) periods.push(record);
      else if (record instanceof CycleDayRecord) this.days.set(record.date.epochDay, record);
      else if (record) settings = record;
    }
    this.periods = periods.sort((a, b) => b.start.daysSince(a.start));
    this.dayRecords = [...this.days.values()];
    this.settings = settings;
  }

  dayRecordOn({ epochDay }: Pick<CycleDayRecord['date'], 'epochDay'>): CycleDayRecord | null {
    return this.days.get(epochDay) ?? null;
  }

  /** The row with this key, also that of a deleted record. */
  rowOf(entityKey: string): CycleEntityRow | null {
    return this.rows.get(entityKey) ?? null;
  }

  /** All rows, also those of deleted records. */
  get all(): readonly CycleEntityRow[] {
    return [...this.rows.values()];
  }

  /** Rows that the cloud does not have as they are. */
  get unsent(): readonly CycleEntityRow[] {
    return this.all.filter(({ dirty }) => dirty);
  }

  with(changed: readonly CycleEntityRow[]): CycleRecords {
    return new CycleRecords([...this.rows.values(), ...changed]);
  }

  /** The row that is written in place of what is stored now. Nothing is kept of an empty day. */
  rowFor(record: CycleRecord, instant: number): CycleEntityRow {
    if (record instanceof CycleDayRecord && record.isEmpty) return this.deletionOf(record, instant);
    const isEdited = record instanceof CycleSettings && this.hasEditedRule(record);
    return this.changedRow({ ...record.toJson(), ...(isEdited && { [ruleEdit]: true }) }, instant, false);
  }

  deletionOf(record: CycleRecord, instant: number): CycleEntityRow {
    const { schema_version, entity_type, uuid } = record.toJson();
    return this.changedRow({ schema_version, entity_type, uuid }, instant, true);
  }

  changedRow(payload: JsonObject, instant: number, deleted: boolean): CycleEntityRow {
    const stored = this.rowOf(CycleEntity.keyOf(payload));
    const { remoteId = 0, revision = 0 } = stored ?? {};
    const sent = stored?.deleted ? null : stored?.payload;
    const previous = stored?.dirty ? stored.previous : sent;
    const next = { remoteId, dirty: true, deleted, revision: Math.max(instant, revision + 1) };
    return new CycleEntityRow(payload, { ...next, previous: previous ?? null });
  }

  /**
   * The rows that undo the step from `before` to these records. What was changed otherwise since stays as it is in
   * `now`.
   */
  rowsBack(before: CycleRecords, now: CycleRecords, instant: number): readonly CycleEntityRow[] {
    const formOf = (row: CycleEntityRow | null) => row && canonicalJson([row.payload, row.deleted]);
    return this.all
      .filter(row => row !== before.rowOf(row.entityKey) && formOf(row) === formOf(now.rowOf(row.entityKey)))
      .map(({ entityKey, payload: { schema_version, entity_type, uuid } }) => {
        const { payload, deleted } = before.rowOf(entityKey) ?? {
          payload: { schema_version, entity_type, uuid },
          deleted: true,
        };
        return now.changedRow(payload, instant, deleted);
      });
  }

  private hasEditedRule(settings: CycleSettings): boolean {
    const stored = this.rowOf(CycleEntity.keyOf(settings.toJson()));
    const isUnsent = stored?.dirty === true && stored.payload[ruleEdit] === true;
    return isUnsent || settings.reminderRuleId !== this.settings.reminderRuleId;
  }
}
