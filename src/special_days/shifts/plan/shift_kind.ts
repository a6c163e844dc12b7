import { type Changes, changedFields, type FieldsOf } from '../../../base/record/record_fields.ts';
import type { JsonObject } from '../../../base/text/json_object.ts';
import { textForm } from '../../../base/text/stored_values.ts';
import { ClockTime } from '../../../base/time/clock_time.ts';
import type { Color } from '../../../ui_common/look/color.ts';
import { toLenientBool, toLenientInt } from './lenient_values.ts';

type KindFields = FieldsOf<ShiftKind>;

/** The colour of days without a shift. */
export const noShiftColor = 0xffe0e0e0;

/** One kind of shift in a plan, such as 早班. */
export class ShiftKind {
  /** The id within the plan, from 1. It never changes, since single days refer to it. */
  readonly id: number;
  readonly name: string;
  readonly start: ClockTime | null;
  /** The end. If it is not later than the start, it is on the next day. */
  readonly end: ClockTime | null;
  readonly color: Color;
  /** The place in the cycle, from 1. 0 for a kind that only single days have. */
  readonly index: number;
  /** Whether days of this kind have no shift, though it has its place in the cycle. */
  readonly skip: boolean;

  constructor(values: Changes<KindFields>) {
    this.id = values.id ?? 0;
    this.name = values.name ?? '';
    this.start = values.start ?? null;
    this.end = values.end ?? null;
    this.color = values.color ?? noShiftColor;
    this.index = values.index ?? 0;
    this.skip = values.skip ?? false;
  }

  copyWith(changes: Changes<KindFields>): ShiftKind {
    return new ShiftKind(changedFields<KindFields>(this, changes));
  }

  /** The times in words: 22:00–次日06:00. Empty while they are not known. */
  timeText(): string {
    const { start, end } = this;
    if (!start || !end) return '';
    const isOverNight = start.toString() >= end.toString();
    return `${start}–${isOverNight ? '次日' : ''}${end}`;
  }

  /**
   * Whether two kinds are the same to the user. A cycle has a kind for each of its days, so that two day shifts in a
   * row are two kinds that say the same.
   */
  saysSameAs(other: ShiftKind): boolean {
    const texts = [this, other].map(kind => JSON.stringify(kind.copyWith({ id: 0, index: 0 })));
    return texts[0] === texts[1];
  }

  toJson(): JsonObject {
    return {
      id: this.id,
      name: this.name,
      start_hour: this.start?.hour ?? -1,
      start_min: this.start?.minute ?? -1,
      end_hour: this.end?.hour ?? -1,
      end_min: this.end?.minute ?? -1,
      color: this.color,
      index: this.index,
      skip: this.skip,
    };
  }

  static fromJson(json: JsonObject): ShiftKind {
    const stored: KindFields = {
      id: toLenientInt(json.id),
      name: textForm(json.name) ?? '',
      start: readTime(json.start_hour, json.start_min),
      end: readTime(json.end_hour, json.end_min),
      color: toLenientInt(json.color, noShiftColor),
      index: toLenientInt(json.index),
      skip: toLenientBool(json.skip),
    };
    return new ShiftKind(stored);
  }
}

/**
 * The lowest id of `newKindId`. Lower ones belong to proposed plans, and to versions of the app that count their kinds.
 */
const firstOwnId = 1_000;

/**
 * An id that no other kind has, even if another device adds one at the same time. Single days know their kind by it.
 */
export function newKindId(): number {
  return firstOwnId + Math.floor(Math.random() * 2 ** 31);
}

/** Whether the id was counted, so that another device may have given it to another kind. */
export function isCountedKind({ id }: ShiftKind): boolean {
  return id < firstOwnId;
}

/** The kinds for a choice: of those that say the same only one, if possible the one with `id`. */
export function differentKinds(kinds: readonly ShiftKind[], id: number | null = null): readonly ShiftKind[] {
  const inOrder = [...kinds].sort((a, b) => Number(b.id === id) - Number(a.id === id));
  return kinds.filter(kind => inOrder.find(other => other.saysSameAs(kind)) === kind);
}

function readTime(storedHour: unknown, storedMinute: unknown): ClockTime | null {
  const hour = toLenientInt(storedHour, -1);
  const minute = toLenientInt(storedMinute, -1);
  const isTime = hour >= 0 && hour < 24 && minute >= 0 && minute < 60;
  return isTime ? new ClockTime(hour, minute) : null;
}
