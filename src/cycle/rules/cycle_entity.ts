import type { JsonObject } from '../../base/text/json_object.ts';
import { RefusedChangeError } from '../../storage/refused_change_error.ts';
import { CycleDayRecord } from './cycle_day_record.ts';
import { cycleSymptoms } from './cycle_levels.ts';
import { CyclePeriod } from './cycle_period.ts';
import { CycleSettings } from './cycle_settings.ts';
import { checkCycleNotes, cycleSchemaVersion, isIntegerWithin, parseCycleDate } from './cycle_values.ts';

export type CycleRecord = CycleSettings | CyclePeriod | CycleDayRecord;

const uuidPattern = /^[a-fA-F0-9]{8}-[a-fA-F0-9]{4}-[a-fA-F0-9]{4}-[a-fA-F0-9]{4}-[a-fA-F0-9]{12}$/;

/** The form in which a record is stored, here and in the cloud. */
export const CycleEntity = {
  /** The key that tells a record from all others of an account. */
  keyOf({ entity_type: type, uuid }: JsonObject): string {
    return `${type}:${uuid}`;
  },

  /** Checks a payload and gives its record, or null for a deleted one. Fails with a text that says what is wrong. */
  validate(payload: JsonObject, isDeleted: boolean): CycleRecord | null {
    if (payload.schema_version !== cycleSchemaVersion) {
      throw new RefusedChangeError('资料版本较新，请升级Corvel日历');
    }
    if (!isDeleted) return readRecord(payload);
    checkDeletionMark(payload);
    return null;
  },
};

function readRecord(payload: JsonObject): CycleRecord {
  checkCycleNotes(String(payload.notes ?? ''));
  switch (payload.entity_type) {
    case 'settings':
      if (payload.uuid !== 'default') throw new RefusedChangeError('周期设置身份无效');
      return CycleSettings.fromJson(payload);
    case 'period':
      return readPeriod(payload);
    case 'day':
      return readDay(payload);
    default:
      throw new RefusedChangeError('周期资料类型无效');
  }
}

/** Checks what stays of a deleted record until the cloud knows. */
function checkDeletionMark({ entity_type: type, uuid }: JsonObject): void {
  const name = String(uuid ?? '');
  if (type === 'day') parseCycleDate(name);
  else if (!(type === 'period' ? uuidPattern.test(name) : type === 'settings' && name === 'default')) {
    throw new RefusedChangeError('周期删除标记无效');
  }
}

function readPeriod(payload: JsonObject): CyclePeriod {
  if (!('end_date' in payload)) throw new RefusedChangeError('经期结束日期字段缺失');
  if (!uuidPattern.test(String(payload.uuid ?? ''))) throw new RefusedChangeError('经期身份无效');
  const period = CyclePeriod.fromJson(payload);
  if (period.end?.isBefore(period.start)) throw new RefusedChangeError('经期日期无效');
  return period;
}

function readDay(payload: JsonObject): CycleDayRecord {
  const { flow, pain, symptoms, uuid } = payload;
  if (!Number.isInteger(flow) || !Number.isInteger(pain) || !Array.isArray(symptoms)) {
    throw new RefusedChangeError('每日记录字段缺失或无效');
  }
  const record = CycleDayRecord.fromJson(payload);
  const isValid =
    uuid === record.date.formatDateKey() &&
    isIntegerWithin(flow, 0, 4) &&
    isIntegerWithin(pain, 0, 3) &&
    new Set(symptoms).size === symptoms.length &&
    symptoms.every(key => typeof key === 'string' && Object.hasOwn(cycleSymptoms, key));
  if (!isValid) throw new RefusedChangeError('每日记录无效');
  return record;
}
