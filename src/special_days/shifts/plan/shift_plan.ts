import { type Changes, changedFields, type FieldsOf } from '../../../base/record/record_fields.ts';
import { isJsonObject, type JsonObject } from '../../../base/text/json_object.ts';
import { decodeText, readStoredObject, textForm } from '../../../base/text/stored_values.ts';
import { DateTime } from '../../../base/time/date_time.ts';
import { compactDateKey, isValidCalendarDate } from '../../../calendar_core/days/calendar_dates.ts';
import type { PulledRow } from '../../../cloud/cloud_kind.ts';
import { unknownFieldsOf, withUnknownFields } from '../../../events/cloud/unknown_fields.ts';
import type { Color } from '../../../ui_common/look/color.ts';
import { toLenientBool, toLenientInt } from './lenient_values.ts';
import { ShiftKind } from './shift_kind.ts';

type PlanFields = FieldsOf<ShiftPlan>;

/**
 * What the plan has for a day. "skip": no shift, by the cycle or by hand. "unassigned": no kind applies. "outside": the
 * day lies before the plan or after it.
 */
type ShiftDayState = 'shift' | 'skip' | 'unassigned' | 'outside';

/** What the months of a plan show of a day. */
interface ShiftDayEntry {
  readonly state: ShiftDayState;
  readonly name: string;
  readonly color: Color;
  /** Whether the kind was chosen by hand. */
  readonly adjusted: boolean;
  readonly time: string;
}

const stateNames = { skip: '跳过', unassigned: '未设置', outside: '有效期外' };
const stateColor = 0xff888888;

/** Shifts that take turns day by day between two dates. The kind of single days may be chosen by hand instead. */
export class ShiftPlan {
  /** The id from the database; 0 until the plan is stored. */
  readonly id: number;
  /** The id from the cloud; 0 until that has the plan. */
  readonly syncId: number;
  readonly name: string;
  readonly workList: readonly ShiftKind[];
  /** Ids of the kinds that were chosen by hand, by `compactDateKey` of their days. An id below 1 counts as none. */
  readonly dateWorkMap: ReadonlyMap<string, number>;
  /** The first day of the plan and of its cycle. Null for a date that does not exist; the plan then has no days. */
  readonly start: DateTime | null;
  /** The last day of the plan. */
  readonly end: DateTime | null;
  /**
   * Stored dates that do not exist, such as 30 February. They are kept, since another version may know what is meant.
   */
  readonly impossibleDates: JsonObject;
  /** Whether the plan is shown on the calendar. */
  readonly enable: boolean;
  /** Whether the cloud has the plan as it is. */
  readonly isSync: boolean;
  /** Whether the plan was deleted, and is kept only until the cloud knows that. */
  readonly isDelete: boolean;
  /** What only a newer version of the app knows. */
  readonly unknownCloudFields: JsonObject | null;

  constructor(values: Changes<PlanFields>) {
    this.id = values.id ?? 0;
    this.syncId = values.syncId ?? 0;
    this.name = values.name ?? '';
    this.workList = values.workList ?? [];
    this.dateWorkMap = values.dateWorkMap ?? new Map();
    this.start = values.start ?? null;
    this.end = values.end ?? null;
    this.impossibleDates = values.impossibleDates ?? {};
    this.enable = values.enable ?? false;
    this.isSync = values.isSync ?? false;
    this.isDelete = values.isDelete ?? false;
    this.unknownCloudFields = values.unknownCloudFields ?? null;
  }

  copyWith(changes: Changes<PlanFields>): ShiftPlan {
    return new ShiftPlan(changedFields<PlanFields>(this, changes));
  }

  covers(day: DateTime): boolean {
    const { start, end } = this;
    return start !== null && end !== null && day.daysSince(start) >= 0 && end.daysSince(day) >= 0;
  }

  /** Id of the kind that was chosen by hand for a day, or null. */
  customKindId(day: DateTime): number | null {
    const id = this.dateWorkMap.get(compactDateKey(day)) ?? 0;
    return id >= 1 ? id : null;
  }

  shiftOn(day: DateTime): ShiftKind | null {
    if (this.id < 1 && this.syncId < 1) return null;
    const kind = this.kindOn(day);
    return kind?.skip === false ? kind : null;
  }

  dayEntry(day: DateTime): ShiftDayEntry {
    const customId = this.covers(day) ? this.customKindId(day) : null;
    const adjusted = customId !== null && this.workList.some(({ id }) => id === customId);
    const shift = this.shiftOn(day);
    if (shift) {
      const { name, color } = shift;
      return { state: 'shift', name: name.trim() || '班次', color, adjusted, time: shift.timeText() };
    }
    const state = !this.covers(day) ? 'outside' : this.kindOn(day)?.skip ? 'skip' : 'unassigned';
    return { state, name: stateNames[state], color: stateColor, adjusted, time: '' };
  }

  /** The plan for other windows and the database, which gets its lists as texts. */
  toJson(): JsonObject {
    return {
      id: this.id,
      sync_id: this.syncId,
      name: this.name,
      work_list: this.workList.map(kind => kind.toJson()),
      date_work_map: this.customDays,
      ...this.dates,
      enable: this.enable,
      is_sync: this.isSync,
      is_delete: this.isDelete,
      unknown_cloud_fields: this.unknownCloudFields,
    };
  }

  /** The plan for the cloud. */
  toCloudData(): JsonObject {
    const data = {
      name: this.name,
      ...this.dates,
      enable: this.enable,
      work_list: JSON.stringify(this.workList.map(kind => kind.toJson())),
      date_work_list: JSON.stringify(this.customDays),
    };
    return withUnknownFields(data, this.unknownCloudFields);
  }

  static fromCloudRow({ id, data }: Pick<PulledRow, 'id' | 'data'>): ShiftPlan {
    if (!isJsonObject(data)) throw new Error(`排班 remoteId=${id} 的数据为空或格式无效`);
    const unknown = unknownFieldsOf(data, new ShiftPlan({}).toCloudData());
    const own = { id: 0, sync_id: id, is_sync: true, is_delete: false, unknown_cloud_fields: unknown };
    return ShiftPlan.fromJson({ ...data, ...own, date_work_map: data.date_work_list });
  }

  /** Reads a plan. Fails when one of its lists cannot be read. */
  static fromJson(json: JsonObject): ShiftPlan {
    const [start, end] = [readDate('start', json), readDate('end', json)];
    const stored: PlanFields = {
      id: toLenientInt(json.id),
      syncId: toLenientInt(json.sync_id),
      name: textForm(json.name) ?? '',
      workList: parseShiftKinds(json.work_list),
      dateWorkMap: parseCustomDays(json.date_work_map),
      start: start.date,
      end: end.date,
      impossibleDates: { ...start.impossible, ...end.impossible },
      enable: toLenientBool(json.enable),
      isSync: toLenientBool(json.is_sync),
      isDelete: toLenientBool(json.is_delete),
      unknownCloudFields: readStoredObject(json.unknown_cloud_fields),
    };
    return new ShiftPlan(stored);
  }

  private get customDays(): readonly JsonObject[] {
    return [...this.dateWorkMap]
      .sort(([a], [b]) => (a < b ? -1 : 1))
      .map(([date, id]) => ({ date, work_item_id: id }));
  }

  private get dates(): JsonObject {
    return {
      ...noDates,
      ...this.impossibleDates,
      ...(this.start && dateFields('start', this.start)),
      ...(this.end && dateFields('end', this.end)),
    };
  }

  /** The kind of a day, whether it gives a shift or not. */
  private kindOn(day: DateTime): ShiftKind | null {
    if (!this.start || !this.covers(day)) return null;
    const customId = this.customKindId(day);
    if (customId !== null) return this.workList.find(({ id }) => id === customId) ?? null;
    const cycle = cycleOf(this.workList);
    return cycle[day.daysSince(this.start) % cycle.length] ?? null;
  }
}

/** The kinds that take turns, in their order. */
export function cycleOf(kinds: readonly ShiftKind[]): readonly ShiftKind[] {
  return kinds.filter(({ index }) => index >= 1).sort((a, b) => a.index - b.index);
}

function parseShiftKinds(stored: unknown): readonly ShiftKind[] {
  const list = decodeText(stored);
  return Array.isArray(list) ? list.filter(isJsonObject).map(ShiftKind.fromJson) : [];
}

/**
 * Reads the days by hand: a list of dates with their kinds, or an object that names the kinds by date. Some dates were
 * written with dashes.
 */
function parseCustomDays(stored: unknown): ReadonlyMap<string, number> {
  const days = decodeText(stored);
  const entries: readonly (readonly [string | null, unknown])[] = Array.isArray(days)
    ? days.filter(isJsonObject).map(day => [textForm(day.date), day.work_item_id])
    : isJsonObject(days)
      ? Object.entries(days)
      : [];
  return new Map(
    entries.flatMap(([date, id]) => (date ? [[date.replaceAll('-', ''), toLenientInt(id)]] : [])),
  );
}

const noDates = { start_year: 0, start_month: 0, start_day: 0, end_year: 0, end_month: 0, end_day: 0 };

type DateName = 'start' | 'end';

function dateFields(
  name: DateName,
  { year, month, day }: Pick<DateTime, 'year' | 'month' | 'day'>,
): JsonObject {
  return { [`${name}_year`]: year, [`${name}_month`]: month, [`${name}_day`]: day };
}

function readDate(name: DateName, json: JsonObject): { date: DateTime | null; impossible: JsonObject } {
  const [year = 0, month = 0, day = 0] = ['year', 'month', 'day'].map(part =>
    toLenientInt(json[`${name}_${part}`]),
  );
  if (isValidCalendarDate(year, month, day)) return { date: DateTime.wall(year, month, day), impossible: {} };
  return { date: null, impossible: year === 0 ? {} : dateFields(name, { year, month, day }) };
}
