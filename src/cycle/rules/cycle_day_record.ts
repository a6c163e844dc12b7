import { type Changes, changedFields } from '../../base/record/record_fields.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { RefusedChangeError } from '../../storage/refused_change_error.ts';
import { CycleDayDetails } from './cycle_day_details.ts';
import { cycleLevels, levelOfValue, symptomLabel, valueOfLevel } from './cycle_levels.ts';
import { cycleIdentity, parseCycleDate } from './cycle_values.ts';

interface DayFields {
  readonly date: DateTime;
  /** How strong it was, more roughly than the levels in the details say, which hold where both are there. */
  readonly flow: number;
  readonly pain: number;
  /** Keys of `cycleSymptoms`. */
  readonly symptoms: readonly string[];
  readonly notes: string;
  readonly details: CycleDayDetails;
}

/** What the editor of a day asks for. A level of 0 says nothing. */
export interface CycleFeelings {
  readonly flowLevel: number;
  readonly painLevel: number;
  readonly symptoms: readonly string[];
  readonly notes: string;
}

/** One of the things that are told of a day in short. */
export interface CycleDaySummaryItem {
  readonly icon: 'flow' | 'pain' | 'symptoms' | 'notes';
  readonly text: string;
  /** What the level is of. Null for what has none. */
  readonly kind: 'flow' | 'pain' | null;
  readonly level: number;
}

/** How a day felt, and whether the user has said that the period was on it. */
export class CycleDayRecord implements DayFields {
  readonly date: DateTime;
  readonly flow: number;
  readonly pain: number;
  readonly symptoms: readonly string[];
  readonly notes: string;
  readonly details: CycleDayDetails;

  constructor(values: Pick<DayFields, 'date'> & Partial<DayFields>) {
    this.date = values.date.date;
    this.flow = values.flow ?? 0;
    this.pain = values.pain ?? 0;
    this.symptoms = values.symptoms ?? [];
    this.notes = values.notes ?? '';
    this.details = values.details ?? new CycleDayDetails();
  }

  get flowLevel(): number {
    return this.details.flowLevel ?? levelOfValue('flow', this.flow);
  }

  get painLevel(): number {
    return this.details.painLevel ?? levelOfValue('pain', this.pain);
  }

  /** The level in words. Null when there is nothing to say. */
  get flowLevelLabel(): string | null {
    return labelOf('flow', this.flowLevel);
  }

  get painLevelLabel(): string | null {
    return labelOf('pain', this.painLevel);
  }

  /** The answer to 这一天来月经了吗？; null when there is none. */
  get menstruating(): boolean | null {
    return this.details.menstruating;
  }

  /** Whether more was noted than the answer to 这一天来月经了吗？ */
  get hasContent(): boolean {
    const { flow, pain, symptoms, notes, details } = this;
    return flow !== 0 || pain !== 0 || symptoms.length > 0 || notes.trim() !== '' || details.hasContent;
  }

  /** Whether the record says nothing. Such a record is not kept. */
  get isEmpty(): boolean {
    return !this.hasContent && this.menstruating === null;
  }

  get summaryItems(): readonly CycleDaySummaryItem[] {
    const { flowLevelLabel, painLevelLabel, symptoms, notes } = this;
    const items: CycleDaySummaryItem[] = [];
    if (flowLevelLabel) {
      items.push({ icon: 'flow', text: `经量：${flowLevelLabel}`, kind: 'flow', level: this.flowLevel });
    }
    if (painLevelLabel) {
      items.push({ icon: 'pain', text: `疼痛：${painLevelLabel}`, kind: 'pain', level: this.painLevel });
    }
    if (symptoms.length > 0) {
      items.push({ icon: 'symptoms', text: symptoms.map(symptomLabel).join('、'), kind: null, level: 0 });
    }
    if (notes !== '') items.push({ icon: 'notes', text: '备注', kind: null, level: 0 });
    return items;
  }

  copyWith(changes: Changes<DayFields>): CycleDayRecord {
    return new CycleDayRecord(changedFields<DayFields>(this, changes));
  }

  withMenstruating(menstruating: boolean | null): CycleDayRecord {
    return this.copyWith({ details: this.details.copyWith({ menstruating }) });
  }

  /** The record with what the editor has asked for. All else stays. */
  withFeelings({
    flowLevel = this.flowLevel,
    painLevel = this.painLevel,
    symptoms = this.symptoms,
    notes = this.notes,
  }: Partial<CycleFeelings>): CycleDayRecord {
    return this.copyWith({
      flow: valueOfLevel('flow', flowLevel),
      pain: valueOfLevel('pain', painLevel),
      symptoms: [...symptoms].sort(),
      notes: notes.trim(),
      details: this.details.copyWith({ flowLevel: flowLevel || null, painLevel: painLevel || null }),
    });
  }

  /** The record with nothing left but the answer whether the period was on the day. */
  cleared(): CycleDayRecord {
    return new CycleDayRecord({ date: this.date }).withMenstruating(this.menstruating);
  }

  toJson(): JsonObject {
    const date = this.date.formatDateKey();
    return {
      ...cycleIdentity('day', date),
      date,
      flow: this.flow,
      pain: this.pain,
      symptoms: this.symptoms,
      notes: this.notes,
      ...(!this.details.isEmpty && { details: this.details.toJson() }),
    };
  }

  static fromJson({ date, flow, pain, symptoms, notes, details }: JsonObject): CycleDayRecord {
    if (details !== undefined && details !== null && !isJsonObject(details)) {
      throw new RefusedChangeError('每日记录选项无效');
    }
    return new CycleDayRecord({
      date: parseCycleDate(date),
      flow: Number(flow ?? 0),
      pain: Number(pain ?? 0),
      symptoms: Array.isArray(symptoms) ? symptoms.map(String) : [],
      notes: String(notes ?? ''),
      details: details ? CycleDayDetails.fromJson(details) : new CycleDayDetails(),
    });
  }
}

function labelOf(kind: 'flow' | 'pain', level: number): string | null {
  return level > 0 ? (cycleLevels[kind][level]?.label ?? null) : null;
}
